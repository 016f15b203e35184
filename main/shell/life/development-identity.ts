/**
 * A development run is an application of its own: it never shares data with an installed copy. Data that an
 * early development run left in the production folder moves over, unless that folder belongs to someone else.
 */
import { existsSync, readlinkSync } from 'node:fs';
import { join } from 'node:path';
import type { App } from 'electron';
import { moveFileSync } from '../../base/replace-file.ts';

const PRODUCTION_FOLDER = 'Noriva';
const DEV_NAME = 'Noriva Dev';

export function adoptDevIdentity(app: Pick<App, 'getPath' | 'setName' | 'setPath'>): void {
  const from = join(app.getPath('appData'), PRODUCTION_FOLDER);
  const to = join(app.getPath('appData'), DEV_NAME);
  const move = devDataMove(from, to);
  if (move === 'move') moveData(from, to);
  else if (move) console.info(`[identity] left "${from}" alone: ${move.left}`);
  app.setName(DEV_NAME);
  app.setPath('userData', to);
}

/** Whether the data moves, or why it is left where it is; nothing where there is none to move. */
export function devDataMove(from: string, to: string): 'move' | { left: string } | undefined {
  if (existsSync(to) || !existsSync(from)) return undefined;
  if (folderInUse(from)) return { left: 'it is in use by a running Noriva' };
  if (existsSync(join(from, 'auth', 'prod.bin'))) {
    return { left: 'it holds a production sign-in, so it belongs to an installed Noriva' };
  }
  return 'move';
}

function moveData(from: string, to: string): void {
  try {
    moveFileSync(from, to);
    console.info(`[identity] moved a dev run's data from "${from}" to "${to}"`);
  } catch (failure) {
    const code = failure instanceof Error && 'code' in failure ? failure.code : 'error';
    console.info(`[identity] could not move the dev data: ${code}`);
  }
}

/** A running instance leaves a link in its data folder that ends in its process id. */
export function folderInUse(folder: string): boolean {
  try {
    const owner = Number(/-(\d+)$/.exec(readlinkSync(join(folder, 'SingletonLock')))?.[1] ?? 0);
    return owner > 0 && process.kill(owner, 0);
  } catch (failure) {
    return failure instanceof Error && 'code' in failure && failure.code === 'EPERM';
  }
}
