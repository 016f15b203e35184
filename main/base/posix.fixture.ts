import { statSync } from 'node:fs';
import { expect } from 'vitest';

/** Windows has neither modes of files nor scripts that pass for programs. */
export const IS_POSIX = process.platform !== 'win32';

export function expectMode(path: string, mode: number): void {
  const found = statSync(path).mode & 0o777;
  if (IS_POSIX) expect(found).toBe(mode);
}
