import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { keepLogFile, type LogTarget } from './log-file.ts';
import { createRecentErrors, keepRecentErrors } from './recent-errors.ts';

const now = () => Date.UTC(2026, 0, 2, 3, 4, 5, 6);
const silent = (): LogTarget => ({ log() {}, info() {}, warn() {}, error() {} });

let path: string;
beforeEach(() => {
  path = join(mkdtempSync(join(tmpdir(), 'log-file-')), 'logs', 'main.log');
});

test('each line has its time, level and message as printed', () => {
  const target = silent();
  keepLogFile(path, target, { now });
  target.info('[core] %s is ready in %d ms', 'library', 12, { rows: 3 });
  expect(readFileSync(path, 'utf8')).toBe(
    '2026-01-02T03:04:05.006Z info [core] library is ready in 12 ms { rows: 3 }\n',
  );
});

test('a full file moves aside, and the oldest one goes', () => {
  const target = silent();
  keepLogFile(path, target, { now, limit: 40, kept: 3 });
  for (const word of ['first', 'second', 'third', 'fourth', 'fifth']) target.log(word);
  const words = ['', '.1', '.2', '.3'].map((older) =>
    readFileSync(path + older, 'utf8')
      .split(' ')[2]
      ?.trim(),
  );
  expect(words).toEqual(['fifth', 'fourth', 'third', 'second']);
  expect(existsSync(`${path}.4`)).toBe(false);
});

test('one that can’t be moved aside goes on, and loses no line', () => {
  const target = silent();
  mkdirSync(`${path}.1`, { recursive: true });
  keepLogFile(path, target, { now, limit: 40, kept: 1 });
  for (const word of ['first', 'second', 'third']) target.log(word);
  expect(readFileSync(path, 'utf8').match(/first|second|third/g)).toEqual(['first', 'second', 'third']);
});

test('a folder that went away costs one line', () => {
  const target = silent();
  keepLogFile(path, target, { now });
  target.log('kept');
  rmSync(join(path, '..'), { recursive: true });
  writeFileSync(join(path, '..'), '');
  target.log('lost');
  rmSync(join(path, '..'));
  target.log('kept again');
  expect(readFileSync(path, 'utf8')).toContain('kept again');
});

test('a report holds the last fifty warnings and errors, in words only', () => {
  const recent = createRecentErrors(now);
  const target = silent();
  keepRecentErrors(recent, target);
  for (let line = 0; line <= 50; line++) target.warn(`line ${line}`);
  target.log('no trouble');
  target.error({ secret: 'record' });
  target.error('[store]', new Error('cannot open /home/mika/data'), { more: 1 });
  const lines = recent.text().split('\n');
  expect(lines).toHaveLength(50);
  expect(lines[0]).toContain('warn line 2');
  expect(lines.at(-1)).toBe('2026-01-02T03:04:05.006Z error [store] cannot open <path>');
});
