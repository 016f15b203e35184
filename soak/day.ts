/** What everybody who takes part in the day has in common: the application as it runs now, and what stands around it. */
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { type RunningApplication, startApplication } from '../standins/desktop/driver/driver.ts';
import { type Services, startServices } from '../standins/services/services.ts';
import { createDice, type Dice } from './dice.ts';
import { createFaults, type Faults } from './faults.ts';
import { createMemory, type Memory } from './memory.ts';

export interface Day {
  dice: Dice;
  services: Services;
  faults: Faults;
  platform: 'darwin' | 'win32';
  /** Holds what is needed to find the cause of a fault. */
  folder: string;
  home: string;
  /** Another one after each restart, as are the two below. */
  application: RunningApplication;
  hasEnded: () => boolean;
  memory: Memory;
  /** A window that nobody touches: whatever changes there comes from elsewhere. */
  onlooker?: Page;
}

export async function beginDay(seed: number): Promise<Day> {
  const dice = createDice(seed);
  const folder = mkdtempSync(join(tmpdir(), 'noriva-soak-'));
  const surroundings = {
    dice,
    services: await startServices(),
    faults: createFaults(folder),
    platform: seed % 2 === 0 ? 'darwin' : 'win32',
    folder,
    home: join(folder, 'home'),
  } as const;
  return { ...surroundings, ...(await start(surroundings)) };
}

type Surroundings = Pick<Day, 'services' | 'faults' | 'platform' | 'home'>;

async function start({ services, faults, platform, home }: Surroundings) {
  const application = await startApplication({ services: services.origin, platform, home });
  faults.follow(application);
  let hasEnded = false;
  void application.exited.then((code) => {
    hasEnded = true;
    faults.readLog(application.log());
    if (code) faults.add(`The application ended by itself, with ${code}.`);
  });
  return { application, hasEnded: () => hasEnded, memory: createMemory(application) };
}

/** On the same home folder, whichever way it came to its end. */
export async function startAgain(day: Day): Promise<void> {
  await day.application.stop();
  Object.assign(day, await start(day));
  day.faults.note('the application was started again');
}

/** The key that leads to the application's own commands. */
export function commandKey({ platform }: Day): string {
  return platform === 'darwin' ? 'Meta' : 'Control';
}
