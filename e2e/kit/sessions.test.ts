import type { Locator } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type BuiltGallery, buildGallery } from './built-gallery.ts';

let gallery: BuiltGallery;

beforeAll(async () => {
  gallery = await buildGallery();
});
afterAll(() => gallery.close());

test('a live transcript follows its newest line until the reader leaves it, and begins at what was missed', async () => {
  const page = await gallery.look('live-meeting', {
    viewport: { width: 700, height: 640 },
    reducedMotion: 'reduce',
  });
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  const transcript = page.getByRole('region', { name: 'Transcript' });
  const line = (number: number) => transcript.getByText(`${number}. The ferry`);
  const latest = button('Scroll to the latest');

  await page.getByRole('tab', { name: 'Transcript' }).click();
  // Nobody has seen any of it yet.
  await latest.click();
  await expect.poll(() => isInSight(line(1999))).toBe(true);
  await button('Begin a line').click();
  await button('Speak').click();
  await expect.poll(() => isInSight(line(2000))).toBe(true);

  await transcript.hover();
  await page.mouse.wheel(0, -3000);
  await latest.waitFor();
  await button('Speak').click();
  await latest.getByText('1 new').waitFor();
  expect(await isInSight(line(2001))).toBe(false);
  await latest.click();
  await expect.poll(() => isInSight(line(2001))).toBe(true);
  await latest.waitFor({ state: 'detached' });

  await page.getByRole('tab', { name: 'Notes' }).click();
  await button('Speak for minutes').click();
  await page.getByRole('tab', { name: 'Transcript' }).click();
  await transcript.getByText(/^Since you looked/).waitFor();
  await expect.poll(() => isInSight(line(2002))).toBe(true);
  expect(await isInSight(line(2031))).toBe(false);
  await page.getByRole('button', { name: 'What did I miss? · 3 min' }).click();
  await page.getByRole('status').filter({ hasText: 'What did I miss?' }).waitFor();
  // Who asks goes on reading there.
  expect(await isInSight(line(2002))).toBe(true);
  await latest.click();
  await expect.poll(() => isInSight(line(2031))).toBe(true);
});

test('consent is given where it is missing, also after an answer that was lost, and starts what waited for it', async () => {
  const page = await gallery.look('sessions');
  const place = page.getByRole('region', { name: 'Without consent' });
  await place.getByRole('button', { name: 'Turn on AI data sharing' }).last().click();
  const sheet = page.getByRole('alertdialog', { name: 'AI feature consent' });
  await sheet.getByRole('button', { name: 'I Agree' }).click();
  await sheet.getByRole('alert').getByText('Failed to save consent.').waitFor();
  await sheet.getByRole('button', { name: 'I Agree' }).click();
  await sheet.waitFor({ state: 'detached' });
  await expect.poll(() => place.getByRole('status').last().textContent()).toBe('1');
});

function isInSight(line: Locator): Promise<boolean> {
  return line.evaluateAll(([own]) => {
    const pane = own?.closest('section')?.getBoundingClientRect();
    const box = own?.getBoundingClientRect();
    return !!pane && !!box && box.top >= pane.top && box.bottom <= pane.bottom;
  });
}
