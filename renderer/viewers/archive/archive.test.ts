/*
 * Checks how zip archives are listed, how their names are placed in folders, and how their
 * unpacked size is measured. `served` stands in for range requests and records them, which lets a
 * test see how much was asked for. Apart from one sample file, the archives are built by `zipOf`,
 * so that sizes, comments and names can be made wrong on purpose.
 */
import { expect, test, vi } from 'vitest';
import oldExports from '../../../standins/services/accounts/mika/samples/old-exports.zip?url&inline';
import { listZip } from './list-zip.ts';
import { placeOf } from './place-of.ts';
import { TooLarge, unpackedFiles } from './unpacked-files.ts';
import { deflated, type WrittenEntry, zipOf } from './zip.fixture.ts';

/** Answers ranges as the core does, and remembers them. */
function served(archive: Uint8Array) {
  const asked: string[] = [];
  async function read(range: string) {
    asked.push(range);
    // 'bytes=-65557' leaves `first` empty and asks for the last 65,557 bytes; a shorter archive
    // comes back whole. In 'bytes=10-19' the end is inclusive, so `subarray` gets 10 and 20.
    const [first = '', last = ''] = range.replace('bytes=', '').split('-');
    return first ? archive.subarray(Number(first), Number(last) + 1) : archive.subarray(-Number(last));
  }
  return { asked, listing: () => listZip(read) };
}

/**
 * A closing '…' stands for `truncated`, so one array shows both the names and whether the list was
 * cut.
 */
const namesIn = async (archive: Uint8Array) => {
  const { entries, truncated } = await served(archive).listing();
  return [...entries.map(({ name }) => name), ...(truncated ? ['…'] : [])];
};

const many = (count: number, name: (number: number) => string): WrittenEntry[] =>
  Array.from({ length: count }, (_, number) => ({ name: name(number) }));

test('lists what another program packed, in one request', async () => {
  const archive = new Uint8Array(await (await fetch(oldExports)).arrayBuffer());
  const { asked, listing } = served(archive);
  const { entries } = await listing();
  // That is the end record of 22 bytes plus the longest comment, 65,535. The directory lay within
  // this tail, so no second request followed.
  expect(asked).toEqual(['bytes=-65557']);
  expect(entries.map(({ name, size }) => [name, size])).toContainEqual(['exports/2026/瀬戸内.txt', 7]);
  const bookings = entries.find(({ name }) => name.endsWith('bookings.csv'));
  expect(bookings).toMatchObject({ isDirectory: false, size: 23 });
  // The archive's time has no zone and is read as local time, so the local hour comes back as it
  // was packed.
  expect(new Date(bookings?.modified ?? '').getHours()).toBe(10);
  expect(entries.some(({ name }) => name.includes('.DS_Store'))).toBe(false);
});

// The longest comment leaves room in the tail for the end record alone, so that case needs a
// second read for the directory. The byte 0xe9 followed by 0x31 is not valid UTF-8, which sends
// the name to the older encoding; where the entry claims UTF-8, a broken byte becomes the
// replacement character instead.
test.each<[string, Uint8Array, string[]]>([
  ['none', zipOf([]), []],
  ['a comment that fills the tail', zipOf([{ name: 'a' }], { comment: 65_535 }), ['a']],
  ['sizes for large archives', zipOf([{ name: 'a' }], { isZip64: true }), ['a']],
  ['names that lead out of it', zipOf([{ name: '../../etc/a' }]), ['../../etc/a']],
  ['a name of Windows', zipOf([{ name: Uint8Array.of(0xe9, 0x31) }]), ['é1']],
  ['a broken name that says it is UTF-8', zipOf([{ name: Uint8Array.of(0x80), isUtf8: true }]), ['\ufffd']],
  ['what a Mac adds', zipOf([{ name: '__MACOSX/a' }, { name: 'b/.DS_Store' }, { name: 'b' }]), ['b']],
])('an archive with %s', async (_, archive, names) => {
  expect(await namesIn(archive)).toEqual(names);
});

test('names that a Japanese Windows packed are read on another one', async () => {
  vi.stubGlobal('navigator', { language: 'ja' });
  // 0x93 can't begin a character in UTF-8, so these bytes fall through to the older encoding.
  const name = Uint8Array.from([0x93, 0x8c, 0x8b, 0x9e]);
  expect(await namesIn(zipOf([{ name }]))).toEqual(['東京']);
});

test('lists no more than it can show, and counts only what it shows', async () => {
  // With these the archive has 10,200 entries, yet the list isn't cut, as hidden ones are skipped
  // before the limit is checked.
  const hidden = many(200, (number) => `__MACOSX/${number}`);
  const shown = many(10_000, String);
  expect(await namesIn(zipOf([...hidden, ...shown]))).toHaveLength(10_000);
  expect((await namesIn(zipOf([...shown, { name: 'one more' }]))).slice(-2)).toEqual(['9999', '…']);
});

// The first 60 bytes stop short of the end record. The last 22 are that record alone, and the
// directory it points to lies past the end of what is left.
test.each<[string, Uint8Array]>([
  ['an empty file', new Uint8Array()],
  ['a text', new TextEncoder().encode('PK, but no archive'.repeat(20))],
  ['the beginning of an archive', zipOf([{ name: 'a' }]).subarray(0, 60)],
  ['an archive without its directory', zipOf([{ name: 'a' }]).subarray(-22)],
])('%s is no archive', async (_, archive) => {
  await expect(served(archive).listing()).rejects.toThrow();
});

// Ninety times 'a/' gives 89 folders around the last name, capped at 24. For '/' nothing is left
// after the slash is removed, so the whole name is used.
test.each([
  ['a/b/c.txt', 'c.txt', 2],
  ['a/b/', 'b', 1],
  ['/', '/', 0],
  ['../a', 'a', 1],
  ['a/'.repeat(90), 'a', 24],
])('"%s" is %s, %i deep', (name, last, depth) => {
  expect(placeOf(name)).toEqual({ last, depth });
});

test('what unpacks to too much is found out, whatever the archive says', async () => {
  const zeros = new Uint8Array(3_000_000);
  const packed = { name: 'a.xml', content: await deflated(zeros), isDeflated: true };
  const small = { name: 'b.txt', content: new Uint8Array(10) };
  // The limit is shared by all files: after the first, 1,000,000 bytes are left for the second.
  expect(await unpackedFiles(zipOf([packed, small]), 4_000_000)).toEqual([
    { name: 'a.xml', size: 3_000_000 },
    { name: 'b.txt', size: 10 },
  ]);
  // The directory claims 5 bytes, but the bytes that really come out are counted, and they pass
  // 2,000,000.
  const lying = zipOf([{ ...packed, size: 5 }]);
  await expect(unpackedFiles(lying, 2_000_000)).rejects.toThrow(TooLarge);
  const cutOff = { ...packed, content: packed.content.subarray(0, 100) };
  await expect(unpackedFiles(zipOf([cutOff]), 4_000_000)).rejects.toThrow();
});

test('an archive in which another is hidden is refused', async () => {
  const outer = zipOf([{ name: 'a' }], { comment: 200 });
  const inner = zipOf([{ name: 'b' }]);
  const hidden = outer.slice();
  // A whole archive now stands at the start of the comment. Its end record doesn't reach the end
  // of the file, so listing passes over it and finds the outer one. `unpackedFiles` refuses
  // because the last end signature isn't that of the record found.
  hidden.set(inner, outer.length - 200);
  await expect(served(hidden).listing()).resolves.toMatchObject({ entries: [{ name: 'a' }] });
  await expect(unpackedFiles(hidden, 100)).rejects.toThrow();
  expect(await unpackedFiles(outer, 100)).toEqual([{ name: 'a', size: 0 }]);
});
