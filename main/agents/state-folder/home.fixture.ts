import { mkdirSync, mkdtempSync, readFileSync, realpathSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { onTestFinished } from 'vitest';

/** A home folder for one test. Paths are written from it, with slashes. */
export function emptyHome() {
  const home = realpathSync(mkdtempSync(join(tmpdir(), 'agents-')));
  onTestFinished(() => rmSync(home, { recursive: true }));
  const at = (path: string) => join(home, path);
  return {
    home,
    stateDir: at('state'),
    at,
    text: (path: string) => readFileSync(at(path), 'utf8'),
    folder(path: string): string {
      mkdirSync(at(path), { recursive: true });
      return at(path);
    },
    file(path: string, content: unknown = '', mode = 0o644): string {
      mkdirSync(dirname(at(path)), { recursive: true });
      writeFileSync(at(path), typeof content === 'string' ? content : JSON.stringify(content), { mode });
      return at(path);
    },
  };
}
