/** Typing into the searches of the settings, on an account that knows everybody and could use every app. */
import { buildGallery } from '../e2e/kit/built-gallery.ts';
import type { Benchmark } from './benchmark.ts';
import { SCRIPT_MS, scriptOfKeys } from './page-work.ts';

/** From a whole list to a short one, and back. */
const KEYS = ['1', '2', '3', 'Backspace', 'Backspace', 'Backspace'];
const ROUNDS = 7;

async function scriptOfAKey(specimen: string): Promise<number> {
  const gallery = await buildGallery();
  try {
    const page = await gallery.look('settings-assistant');
    await page.getByRole('region', { name: specimen, exact: true }).getByRole('searchbox').click();
    for (const key of KEYS) await page.keyboard.press(key);
    return await scriptOfKeys(page, KEYS, ROUNDS);
  } finally {
    await gallery.close();
  }
}

export const benchmarks: Benchmark[] = [
  {
    name: 'milliseconds of script for a key in the search over 10,000 people',
    limit: SCRIPT_MS,
    run: () => scriptOfAKey('Ten thousand people'),
  },
  {
    name: 'milliseconds of script for a key in the search over 2,000 apps',
    limit: SCRIPT_MS,
    run: () => scriptOfAKey('Two thousand apps'),
  },
];
