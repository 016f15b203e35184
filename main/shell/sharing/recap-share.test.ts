import { mkdirSync, mkdtempSync, readdirSync, readFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { MenuItemConstructorOptions } from 'electron';
import { expect, test } from 'vitest';
import { createRecapShare } from './recap-share.ts';

const PNG = new Uint8Array([137, 80, 78, 71]);
const NAME = 'noriva-2026-10-05.png';

/** A person who chooses the item of this label, or leaves the menu. */
function open(platform: string, choice?: string) {
  const home = mkdtempSync(join(tmpdir(), 'recap-'));
  const folder = join(home, 'share');
  const shown: MenuItemConstructorOptions[][] = [];
  const copied: Uint8Array[] = [];
  const recap = createRecapShare({
    platform,
    folder,
    now: () => 5,
    copyImage: async (png) => void copied.push(png),
    chooseSavePath: async (_windowId, name) => (choice === 'Save Image…' ? join(home, name) : undefined),
    async popup(_windowId, menu) {
      shown.push(menu);
      const item = menu.find(({ label }) => label === choice);
      // The platform hands over itself and its window; no item asks for them.
      Reflect.apply(item?.click ?? (() => {}), undefined, []);
    },
  });
  const share = () => recap.share(1, PNG, NAME);
  return { share, home, folder, shown, copied, left: () => readdirSync(folder, { recursive: true }) };
}

test('Windows copies or saves, and keeps no file', async () => {
  const copying = open('win32', 'Copy Image');
  expect(await copying.share()).toBe('copied');
  expect(copying.copied).toEqual([PNG]);
  expect(copying.shown[0]).toHaveLength(2);

  const saving = open('win32', 'Save Image…');
  expect(await saving.share()).toBe('saved');
  expect(new Uint8Array(readFileSync(join(saving.home, NAME)))).toEqual(PNG);
  expect(readdirSync(saving.home)).toEqual([NAME]);
});

test('a Mac may read the file until the next picture is shared', async () => {
  const { share, folder, left, shown } = open('darwin');
  mkdirSync(join(folder, 'left by an earlier run'), { recursive: true });
  expect(await share()).toBeUndefined();
  expect(left()).toEqual(['5-1', `5-1/${NAME}`]);
  const filePaths = [join(folder, '5-1', NAME)];
  expect(shown[0]?.slice(2)).toEqual([
    { type: 'separator' },
    { role: 'shareMenu', sharingItem: { filePaths } },
  ]);
  await share();
  expect(left()).toEqual(['5-2', `5-2/${NAME}`]);

  const copying = open('darwin', 'Copy Image');
  expect(await copying.share()).toBe('copied');
  expect(copying.left()).toEqual([]);
});
