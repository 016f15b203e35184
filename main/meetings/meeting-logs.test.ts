import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { scratchFolder } from '../base/fixtures/scratch-folder.fixture.ts';
import { createMeetingHistory } from './meeting-logs.ts';

test('a line that cannot be written is lost alone, and a full log becomes the older generation', async () => {
  const folder = join(scratchFolder(), 'not yet');
  const file = join(folder, 'history.log');
  const history = createMeetingHistory(file, () => 0);
  await history('lost');
  mkdirSync(folder);
  writeFileSync(`${file}.old`, 'oldest');
  writeFileSync(file, 'x'.repeat(262_143));

  await Promise.all(['one', 'two', 'three'].map(history));
  expect(readFileSync(`${file}.old`, 'utf8').slice(262_142)).toBe('x1970-01-01T00:00:00.000Z one\n');
  expect(readFileSync(file, 'utf8')).toBe('1970-01-01T00:00:00.000Z two\n1970-01-01T00:00:00.000Z three\n');
});
