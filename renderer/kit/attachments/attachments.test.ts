import { expect, test } from 'vitest';
import { fileLimit, refusalText } from '../../../main/files/uploads/file-limits.ts';
import { filesToAttach } from './files-to-attach.ts';
import { pastedName, readPastedImage, thumbSize } from './pasted-image.ts';

test.each([
  ['image.png', 'image/png', 'Pasted image.png'],
  ['IMAGE.JPEG', 'image/jpeg', 'Pasted image.jpg'],
  ['diagram.png', 'image/png', 'diagram.png'],
  ['', 'image/x-icon', 'Pasted image.xicon'],
  ['', '', 'Pasted image.png'],
])('a picture named "%s" of type "%s" is called "%s"', (name, type, called) => {
  expect(pastedName({ name, type })).toBe(called);
});

const picture = (size: number, type = 'image/png') => new File([new Uint8Array(size)], 'map.png', { type });

test('takes a picture up to the limit of where it goes', async () => {
  const limit = fileLimit();
  expect(await readPastedImage(picture(limit), limit)).toMatchObject({ ok: true, name: 'map.png' });
  const larger = picture(limit + 1);
  expect(await readPastedImage(larger, limit)).toEqual({
    ok: false,
    said: "map.png is over 20 MB, so it wasn't added.",
  });
  expect(await readPastedImage(larger, fileLimit('noriva'))).toMatchObject({ ok: true });
  expect(refusalText('a', 'too_large', fileLimit('noriva'))).toContain('500 MB');
});

test.each([
  ['an empty picture', picture(0), "map.png is empty, so it wasn't added."],
  ['what is no picture', picture(1, 'text/plain'), "Couldn't read map.png, so it wasn't added."],
])('refuses %s', async (_, file, said) => {
  expect(await readPastedImage(file, fileLimit())).toEqual({ ok: false, said });
});

test('a small picture of a picture keeps its shape and is never enlarged', () => {
  expect(thumbSize({ width: 4000, height: 1000 })).toEqual({ width: 168, height: 42 });
  expect(thumbSize({ width: 100, height: 50 })).toEqual({ width: 100, height: 50 });
  expect(thumbSize({ width: 9000, height: 2 })).toEqual({ width: 168, height: 1 });
});

test.each([
  ['a picture alone', 1, '', false, true],
  ['words with a picture of them', 1, 'words', false, false],
  ['files from a folder, with their names as text', 2, 'a.png', true, true],
  ['words alone', 0, 'words', false, false],
])('%s', (_, count, text, onDisk, attached) => {
  const files = Array.from({ length: count }, () => picture(1));
  const data = { files, getData: () => text };
  expect(filesToAttach(data, () => onDisk)).toEqual(attached ? files : undefined);
  expect(filesToAttach(null, () => onDisk)).toBeUndefined();
});
