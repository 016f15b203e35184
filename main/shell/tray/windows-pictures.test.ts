/*
 * Checks the bytes behind the Windows tray icon: the layout of the icon file, the tint of a
 * template and the edge of the development badge.
 */
import { expect, test } from 'vitest';
import { icoFromPngs } from './icon-file.ts';
import { devBadge, tintTemplate } from './tinted-template.ts';

test('an icon file is a directory of its images, and then the images', () => {
  const images = [
    { size: 16, png: Buffer.from('small') },
    { size: 256, png: Buffer.from('large one') },
  ];
  // The directory takes 6 + 2 × 16 = 38 bytes, so the first image starts at 0x26 and the second 5
  // bytes later, at 0x2b. A size of 256 doesn't fit in a byte and is written as 0.
  expect(icoFromPngs(images).toString('latin1')).toBe(
    [
      '\x00\x00\x01\x00\x02\x00',
      '\x10\x10\x00\x00\x01\x00\x20\x00\x05\x00\x00\x00\x26\x00\x00\x00',
      '\x00\x00\x00\x00\x01\x00\x20\x00\x09\x00\x00\x00\x2b\x00\x00\x00',
      'small',
      'large one',
    ].join(''),
  );
});

test('a template is white on a dark taskbar and black on a light one', () => {
  const template = Buffer.from([9, 9, 9, 200, 0, 0, 0, 0]);
  expect([...tintTemplate(template, true)]).toEqual([200, 200, 200, 200, 0, 0, 0, 0]);
  expect([...tintTemplate(template, false)]).toEqual([0, 0, 0, 200, 0, 0, 0, 0]);
});

test('the badge of a development run keeps away from what it stands on', () => {
  const badged = devBadge(Buffer.alloc(36 * 36 * 4, 128), 36, true);
  // Row 7 runs through the badge's middle. At x = 2 the distance is about 4.53, so coverage is
  // 0.97 and alpha 248; x = 14 lies beyond the clear ring and keeps its 128.
  const row = Array.from({ length: 16 }, (_, x) => badged[(7 * 36 + x) * 4 + 3]);
  expect(row).toEqual([0, 0, 248, 255, 255, 255, 255, 255, 255, 255, 255, 248, 0, 0, 128, 128]);
});
