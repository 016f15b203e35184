import { afterAll, beforeAll, expect, test } from 'vitest';
import { type BuiltGallery, buildGallery } from './built-gallery.ts';

let gallery: BuiltGallery;

beforeAll(async () => {
  gallery = await buildGallery();
});
afterAll(() => gallery.close());

test('own notes are saved once however the field is left, and never over what nobody changed', async () => {
  const page = await gallery.look('notes');
  const notes = page.getByRole('region', { name: 'Own notes, also written elsewhere' });
  const button = (name: string | RegExp) => notes.getByRole('button', { name });
  const field = notes.getByRole('textbox', { name: 'Your notes' });
  const saved = () => notes.getByRole('status').innerText();
  const write = async (text: string) => {
    await button('Edit').click();
    await field.fill(text);
  };

  await write('Discarded');
  await page.keyboard.press('Escape');
  expect(await button('Edit').evaluate((own) => own === document.activeElement)).toBe(true);
  await write('by a key');
  await page.keyboard.press('Meta+Enter');
  await write('by Done');
  await button(/^Done/).click();
  await write('by a click');
  await notes.getByText('The ferry leaves').click();
  await write('by going away');
  await button('Leave or come back').click();
  await expect.poll(saved).toBe('Saved: by a key | by Done | by a click | by going away');

  await button('Leave or come back').click();
  await button('Edit').click();
  await button('Write elsewhere').click();
  await notes.getByText('The ferry leaves').click();
  await notes.getByText('Jonas knows.').waitFor();
  expect(await saved()).toMatch(/by going away$/);

  // Each line stays one, also within a list.
  await write('- The berth\nand its price\n- The ferry');
  await button(/^Done/).click();
  const item = notes.getByRole('listitem').filter({ hasText: 'The berth' });
  expect(await item.innerText()).toBe('The berth\nand its price');
  await page.close();
});

test('own notes that were refused stay to be tried again, though the notes showed them meanwhile', async () => {
  const page = await gallery.look('notes');
  const notes = page.getByRole('region', { name: 'Summary with own notes' });
  const button = (name: string | RegExp) => notes.getByRole('button', { name });
  await button('Edit').click();
  await notes.getByRole('textbox', { name: 'Your notes' }).fill('The berth is taken');
  await button(/^Done/).click();
  await button('Try again').click();
  await button('Try again').waitFor({ state: 'detached' });
  await notes.getByText('The berth is taken').waitFor();
  await page.close();
});
