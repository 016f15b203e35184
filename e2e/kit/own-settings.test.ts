import { afterAll, beforeAll, expect, test } from 'vitest';
import { type BuiltGallery, buildGallery } from './built-gallery.ts';

let gallery: BuiltGallery;

beforeAll(async () => {
  gallery = await buildGallery();
});
afterAll(() => gallery.close());

test('an announcement opens by itself once, and keeps up with its changes while it is read', async () => {
  const page = await gallery.look('whats-new');
  const panel = page.getByRole('dialog', { name: 'What’s new in Noriva' });
  // The panel keeps everything else from being pressed, but not from changing.
  const happens = (what: string) => page.getByText(what, { exact: true }).dispatchEvent('click');
  const stands = (at: string) => panel.getByRole('img', { name: at }).waitFor();

  await happens('It arrives');
  await panel.getByText('November 27, 2026').waitFor();
  for (const at of ['Page 2 of 3', 'Page 3 of 3']) {
    await page.keyboard.press('ArrowRight');
    await stands(at);
  }
  await happens('It loses a page');
  await stands('Page 2 of 2');
  await panel.getByText('Notes of a call').waitFor();
  for (const deltaX of [-25, -20, -60]) await panel.getByRole('article').dispatchEvent('wheel', { deltaX });
  await stands('Page 1 of 2');

  await happens('It is taken back');
  await panel.waitFor({ state: 'detached' });
  await happens('It arrives');
  await page.getByRole('button', { name: /^Tides in every call/ }).click();
  await stands('Page 1 of 3');
});

test('a name that was changed elsewhere stays so when nothing was typed here', async () => {
  const page = await gallery.look('agent-settings');
  const row = page.getByRole('region', { name: 'Renamed from two places', exact: true });
  const rename = async (typed: string) => {
    await row.getByRole('button', { name: /^More for/ }).click();
    await page.getByRole('menuitem', { name: 'Rename…' }).click();
    if (typed) await page.keyboard.type(typed);
    await page.keyboard.press('Enter');
  };
  await rename('');
  const more = row.getByRole('button', { name: 'More for Mac in the office' });
  await more.waitFor();
  expect(await more.evaluate((button) => button === document.activeElement)).toBe(true);
  await rename('Quay');
  await row.getByRole('button', { name: 'More for Quay' }).waitFor();
});

test('older dictations are asked for a page at a time', async () => {
  const page = await gallery.look('dictation');
  const rows = page.getByRole('grid', { name: 'Dictation' }).getByRole('row');
  const more = page.getByRole('button', { name: 'Show more' });
  await rows.first().click();
  for (const count of [50, 100, 120]) {
    await expect.poll(() => rows.count()).toBe(count);
    if (count < 120) await more.click();
  }
  expect(await more.count()).toBe(0);
  await rows.first().press('End');
  await expect.poll(() => rows.last().getAttribute('aria-selected')).toBe('true');
});
