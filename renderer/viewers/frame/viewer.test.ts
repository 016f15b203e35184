import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { parseRange } from '../../../main/files/scheme/byte-range.ts';
import { createKeyRead } from '../../kit/data/cached-read.ts';
import { createReadCache } from '../../kit/data/read-cache.ts';
import { opening, readFileBytes, readFileText } from './viewer.ts';

/** The file scheme, with one file of this text behind it. */
function serve(text: string) {
  const bytes = new TextEncoder().encode(text);
  vi.stubGlobal('fetch', async (url: string, { headers }: { headers?: { Range: string } } = {}) => {
    if (url !== 'noriva-file://cache/file') return new Response(null, { status: 404 });
    const range = parseRange(headers?.Range ?? '', bytes.length);
    if (range === 'unsatisfiable') return new Response(null, { status: 416 });
    if (range === 'whole') return new Response(bytes);
    return new Response(bytes.slice(range.first, range.last + 1), { status: 206 });
  });
}

const ADDRESS = 'noriva-file://cache/file';
beforeEach(() => serve('Ebbe – 9'));

test.each([
  [9, 'Ebbe – ', true],
  [10, 'Ebbe – 9', false],
  [undefined, 'Ebbe – 9', false],
])('of ten bytes, a limit of %s leaves "%s"', async (limit, text, truncated) => {
  expect(await readFileText(ADDRESS, limit)).toEqual({ text, truncated });
});

test('an empty file is read, and one that is gone is not', async () => {
  serve('');
  expect(await readFileBytes(ADDRESS, 10)).toEqual({ bytes: new Uint8Array(), truncated: false });
  await expect(readFileBytes('noriva-file://cache/other')).rejects.toThrow('This file could not be read.');
});

test('what goes wrong is said in the viewer’s words, unless the reading has its own', async () => {
  const parse = (failure: Error) => opening(Promise.reject(failure), 'This spreadsheet could not be opened.');
  await expect(parse(new RangeError('Invalid array length'))).rejects.toThrow('This spreadsheet');
  const gone = readFileBytes('noriva-file://cache/other');
  await expect(opening(gone, 'This spreadsheet could not be opened.')).rejects.toThrow('could not be read');
});

test('a file that can’t be parsed isn’t parsed again by itself, and one that can’t be read is read again', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  async function triesOf(work: () => Promise<unknown>) {
    const load = vi.fn(() => opening(work(), 'This spreadsheet could not be opened.'));
    const read = createKeyRead({ memory: createReadCache(), key: 'file', load, shared: false });
    read.open(() => {});
    await vi.advanceTimersByTimeAsync(60_000);
    read.close();
    return load.mock.calls.length;
  }
  expect(await triesOf(() => Promise.reject(new RangeError('Invalid array length')))).toBe(1);
  expect(await triesOf(() => readFileBytes('noriva-file://cache/other'))).toBeGreaterThan(2);
});
