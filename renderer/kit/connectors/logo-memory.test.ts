import { expect, test, vi } from 'vitest';
import { createLogoMemory } from './logo-memory.ts';

const URL = 'https://logos.example/calendar.png';

test('two places that show one picture make one request', async () => {
  const logos = createLogoMemory();
  const ask = vi.fn(async () => 'data:image/png;base64,AA');
  await Promise.all([logos.read(URL, ask), logos.read(URL, ask)]);
  expect(ask).toHaveBeenCalledTimes(1);
  expect(logos.known.get(URL)).toBe('data:image/png;base64,AA');
});

test('that there is no picture is remembered, a failure is not', async () => {
  const logos = createLogoMemory();
  await expect(logos.read(URL, () => Promise.reject(new Error('offline')))).rejects.toThrow('offline');
  expect(logos.known.has(URL)).toBe(false);
  await logos.read(URL, async () => null);
  expect(logos.known.get(URL)).toBeNull();
});
