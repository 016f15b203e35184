/**
 * A random year of daily use: people take turns at one computer, travel between time zones, are offline for days, and get
 * a new version every month. What they said and wrote must still be there, or have gone out once, and neither the
 * disk nor the memory may hold more and more.
 */
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { createDice } from '../../../soak/dice.ts';
import { lena } from '../../../standins/services/accounts/lena.ts';
import type { Setting } from '../../../standins/services/back-end/client.fixture.ts';
import { bytesHeld } from '../../base/fixtures/bytes-held.fixture.ts';
import { moveFileSync } from '../../base/replace-file.ts';
import { setTimeZone } from '../../base/time-zone.ts';
import { DAY_MS } from '../../dictation/history/dictation-entry.ts';
import { type Home, newSignIn, startProcess } from './computer-of-three.fixture.ts';
import { createDeeds } from './daily-deeds.fixture.ts';
import { checkFolder, createDiskClock } from './folder-bounds.fixture.ts';

const PEOPLE = ['user_mika', 'user_jonas', 'user_lena'];
const ZONES = ['America/New_York', 'Europe/Berlin', 'Asia/Tokyo'];
const VERSION_DAYS = 30;
/** The book of the year is in it, too. */
const MOST_GROWN_BYTES = 6_000_000;

interface YearSetting extends Pick<Setting, 'services' | 'clock'> {
  folder: string;
}

export async function randomYear(seed: number, days: number, { folder, services, clock }: YearSetting) {
  const dice = createDice(seed);
  const faults: string[] = [];
  const story: string[] = [];
  const heaps: number[] = [];
  let today = 0;

  services.signIn.people.push({ id: 'user_lena', ...lena });
  services.signIn.clients.push(...PEOPLE.map((id) => ({ tokens: [], sessions: [{ id, personId: id }] })));
  const home: Home = { folder, clock, services, signIn: newSignIn('user_mika'), isOnline: true };
  const tell = (line: string) => void story.push(`day ${today}: ${line}`);
  const fault = (line: string) => void faults.push(`day ${today}, ${home.signIn.userId}: ${line}`);
  let app = startProcess(home);
  const deeds = createDeeds({ home, app: () => app, dice, fault });
  const stampFiles = createDiskClock(folder, clock);

  async function changeTurns(next: string): Promise<void> {
    await deeds.checkWords();
    tell(`${next} signs in`);
    await app.signOut();
    deeds.signedOut();
    const signIn = newSignIn(next);
    // Whose it is, the back end tells only later.
    home.signIn = { sessionId: signIn.sessionId };
    await deeds.write();
    home.signIn = signIn;
    await app.begin();
  }

  async function update(): Promise<void> {
    tell('a new version');
    await checkMemory();
    await app.quit();
    checkFolder(folder, clock.now(), fault);
    // It keeps its copy of the account in another form.
    const data = join(folder, 'data');
    for (const name of readdirSync(data))
      moveFileSync(join(data, name), join(data, name.replace('.v5.', '.v4.')));
    app = startProcess(home);
    await app.begin();
    await deeds.checkWords();
  }

  async function checkMemory(): Promise<void> {
    heaps.push(await bytesHeld());
    const grown = Number(heaps.at(-1)) - Number(heaps[0]);
    if (grown > MOST_GROWN_BYTES) fault(`the process holds ${grown} bytes more than after the first month`);
  }

  async function live(): Promise<void> {
    if (dice.chance(0.05)) {
      const zone = dice.pick(ZONES) ?? '';
      tell(`in ${zone}`);
      setTimeZone(zone);
    }
    home.isOnline = dice.chance(0.8);
    if (dice.chance(0.15)) await changeTurns(dice.pick(PEOPLE) ?? '');
    if (home.isOnline) await deeds.catchUp();
    for (const deed of deeds.daily) if (dice.chance(0.7)) await deed();
    for (let left = 3; left > 0; left--) {
      await app.files.ensure({ id: `file ${dice.between(0, 500)}`, name: 'plan.txt' });
    }
    for (let left = 20; left > 0; left--) app.log.info('.'.repeat(200));
    stampFiles();
  }

  await app.begin();
  for (; today < days; today++) {
    await live();
    if (today % VERSION_DAYS === VERSION_DAYS - 1) await update();
    await deeds.pass(DAY_MS);
  }
  home.isOnline = true;
  for (const person of PEOPLE) {
    await changeTurns(person);
    await deeds.catchUp();
    await deeds.checkWords();
  }
  deeds.checkMessages();
  await app.quit();
  checkFolder(folder, clock.now(), fault);
  return { faults, story: story.join('\n') };
}
