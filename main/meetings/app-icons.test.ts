/*
 * Drives the icon cache against a real scratch folder, with a counted `render` in place of the
 * system's drawing. The steps share that folder, so the counts and files at each point include
 * those of the steps before.
 */
import { mkdirSync, mkdtempSync, readdirSync, rmSync, symlinkSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createAppIcons } from './app-icons.ts';

test('an icon is drawn once for each version, under whichever name and in whichever run', async () => {
  const root = mkdtempSync(join(tmpdir(), 'app-icons-'));
  onTestFinished(() => rmSync(root, { recursive: true }));
  const [dir, application, link] = [join(root, 'icons'), join(root, 'Meet.app'), join(root, 'Link.app')];
  // Its modification time is what marks a version; the empty content is not read.
  const info = join(application, 'Contents', 'Info.plist');
  const render = vi.fn(async () => Buffer.from('old'));
  const icons = createAppIcons({ dir, render });
  const addressOf = (png: string) => `data:image/png;base64,${btoa(png)}`;

  expect(await icons.icon(application)).toBeNull();
  mkdirSync(join(application, 'Contents'), { recursive: true });
  writeFileSync(info, '');
  symlinkSync(application, link, 'junction');
  render.mockRejectedValueOnce(new Error('no thumbnail'));
  expect(await icons.icon(application)).toBeNull();

  const drawn = await Promise.all([icons.icon(link), icons.icon(application)]);
  expect([...drawn, await createAppIcons({ dir, render }).icon(application)]).toEqual(
    Array(3).fill(addressOf('old')),
  );
  // One call failed and was not remembered, and one drew the icon. The link resolves to the same
  // real path and so the same name, and the second cache reads the file.
  expect(render).toHaveBeenCalledTimes(2);

  utimesSync(info, 1000, 1000);
  render.mockResolvedValue(Buffer.from('new'));
  expect(await icons.icon(application)).toBe(addressOf('new'));
  expect(readdirSync(dir)).toEqual(Array(2).fill(expect.stringMatching(/^[0-9a-f]{32}\.png$/)));

  // These 248 versions and the 2 before pass the limit: the write that finds 200 files clears them
  // first, which leaves 50 at the end.
  for (let month = 2; month < 250; month++) {
    utimesSync(info, month * 1000, month * 1000);
    await icons.icon(application);
  }
  expect(readdirSync(dir).length).toBeLessThanOrEqual(200);
  expect(await createAppIcons({ dir, render: async () => null }).icon(application)).toBe(addressOf('new'));
});
