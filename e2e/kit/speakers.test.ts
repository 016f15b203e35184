import { afterAll, beforeAll, expect, test } from 'vitest';
import { type BuiltGallery, buildGallery } from './built-gallery.ts';

let gallery: BuiltGallery;

beforeAll(async () => {
  gallery = await buildGallery();
});
afterAll(() => gallery.close());

test('whatever can’t be read, heard or changed says so where it was tried', async () => {
  const page = await gallery.look('speakers', { viewport: { width: 820, height: 700 } });
  const specimen = (name: string) => page.getByRole('region', { name, exact: true });
  const transcript = specimen('A transcript that can’t be read to its end');

  await transcript.getByRole('alert').getByText('Could not load more.').waitFor();
  await transcript.getByRole('button', { name: 'Show more' }).waitFor();
  const speakers = transcript.getByRole('group', { name: 'Speakers' });
  await speakers.getByRole('button', { name: 'Mika Tanaka?' }).click();
  await speakers.getByRole('button', { name: 'Mika Tanaka? · Check' }).click();
  const who = page.getByRole('dialog', { name: 'Who is Speaker 2?' });
  const consent = who.getByRole('region', { name: 'Let Noriva recognize voices?' });
  await consent.getByRole('button', { name: 'Enable' }).click();
  await consent.getByRole('alert').waitFor();
  await consent.getByRole('button', { name: 'Not now' }).click();
  await consent.waitFor({ state: 'detached' });
  await who.getByRole('button', { name: 'Yes', exact: true }).click();
  await transcript.getByRole('alert').getByText('Couldn’t save that.').waitFor();
  expect(await speakers.getByRole('button', { name: 'Mika Tanaka? · Check' }).count()).toBe(1);

  const recording = specimen('A recording that can’t be fetched');
  await recording.getByRole('slider').press('ArrowRight');
  await recording.getByRole('button', { name: 'Play', exact: true }).click();
  await recording.getByTitle("Couldn't load the audio. Try again.").waitFor();
  expect(await recording.getByRole('slider').getAttribute('aria-valuetext')).toBe('0:05 of 13:20');

  const voices = specimen('Voices that are known');
  await voices.getByRole('button', { name: 'Delete all voice data' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
  await voices.getByRole('alert').getByText('1 of 3 could not be removed.').waitFor();
  await voices.getByRole('switch', { name: 'Voice memory' }).click();
  await voices.getByRole('alert').getByText('Couldn’t update the setting').waitFor();
  expect(await voices.getByRole('switch').getAttribute('aria-checked')).toBe('false');
});
