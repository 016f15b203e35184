import { expect, onTestFinished, test, vi } from 'vitest';
import type { PlaceMap } from '../../account/back-end/product-ai.ts';
import { createHandClock } from '../../base/fixtures/hand-clock.fixture.ts';
import { createPlaceMaps } from './place-maps.ts';

function start(answer: Partial<PlaceMap> = {}) {
  const { now, pass } = createHandClock();
  const asked: number[] = [];
  const getPlaceMap = async ({ width }: { width: number }) => {
    asked.push(width);
    return {
      png: Uint8Array.of(1, 2, 3),
      center: '38.7,-9.1',
      zoom: '15',
      cacheControl: 'private, max-age=90',
      ...answer,
    };
  };
  const shown = { language: 'en-US' };
  const { get, clear } = createPlaceMaps({ api: { getPlaceMap }, language: () => shown.language, now });
  return {
    asked,
    shown,
    pass,
    clear,
    get: (width: number) => get({ sessionId: 's', eventId: 'e', index: 0, theme: 'dark', width }),
  };
}

test('similar widths share one picture, also while it loads', async () => {
  const { get, asked } = start();
  const [image] = await Promise.all([get(300), get(310)]);
  await Promise.all([get(320), get(321)]);
  expect(image).toEqual({ dataUrl: 'data:image/png;base64,AQID', latitude: 38.7, longitude: -9.1, zoom: 15 });
  expect(asked).toEqual([300, 321]);
});

test.each<[Partial<PlaceMap>, number, boolean]>([
  [{}, 90_000, true],
  [{ cacheControl: undefined }, 0, true],
  [{ center: '38.7,' }, 60_000, false],
])('an answer with %j is kept for %i ms', async (answer, keptMs, isShown) => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  onTestFinished(() => warn.mockRestore());
  const { get, asked, pass } = start(answer);
  expect((await get(40)) !== null).toBe(isShown);
  pass(keptMs - 1);
  if (keptMs > 0) await get(39);
  pass(1);
  await get(38);
  expect(asked).toEqual([40, 38]);
});

test('a change of language changes the names on a map', async () => {
  const { get, asked, shown } = start();
  await get(40);
  shown.language = 'ja-JP';
  await get(40);
  expect(asked).toEqual([40, 40]);
});

test('the least recently used goes first, and nothing of an account that left stays', async () => {
  const { get, asked, clear } = start();
  for (let step = 1; step <= 24; step += 1) await get(step * 40);
  for (const width of [40, 1000, 40, 80]) await get(width);
  const late = get(2000);
  clear();
  await late;
  await get(2000);
  expect(asked.slice(24)).toEqual([1000, 80, 2000, 2000]);
});
