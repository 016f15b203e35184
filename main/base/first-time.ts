import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';

/** Answers whether this is the first time ever; a marker file says so to every later one. */
export function isFirstTime(markerPath: string): boolean {
  try {
    mkdirSync(dirname(markerPath), { recursive: true });
    writeFileSync(markerPath, '', { flag: 'wx' });
    return true;
  } catch {
    return false;
  }
}
