/*
 * Checks the rules behind the place cards without drawing them: the words of a row, the links,
 * where a marker lands and when a new picture is asked for. The current time is passed in, and no
 * case prints an hour without an offset, so the results don't hang on the computer's clock or time
 * zone.
 */
import { expect, test } from 'vitest';
import { type MapLook, mapToAsk, markerPosition } from './map-rules.ts';
import { directionsUrl, searchUrl } from './place-links.ts';
import { detailSegments, travelText } from './place-words.ts';

/**
 * The & in the id is there to be encoded in the directions link.
 */
const PLACE = { id: 'a&b', name: 'Mole', latitude: 35, longitude: 139 };
/** Monday, 21:00 in Tokyo. */
const NOW = Date.parse('2026-10-05T12:00:00Z');
const TOKYO = { utcOffsetMinutes: 540 };

// The second case has a next opening but no openNow, so only the count is read. In the last one
// the offset takes the time beyond what a Date can hold, and "Open" stands without an hour.
test.each([
  [{ rating: 4, ratingCount: 1234 }, '★ 4.0 (1,234)'],
  [{ ratingCount: 0, nextOpenTime: '2026-10-05T13:00:00Z' }, '(0)'],
  [{ ...TOKYO, openNow: true, nextCloseTime: '2026-10-05T13:30:00Z' }, 'Open · Closes 10:30 PM'],
  [{ ...TOKYO, openNow: false, nextOpenTime: '2026-10-05T23:00:00Z' }, 'Closed · Opens Tue 8:00 AM'],
  [{ openNow: true, nextCloseTime: 'soon' }, 'Open'],
  [{ openNow: true, nextCloseTime: '2026-10-05T13:30:00Z', utcOffsetMinutes: 1e15 }, 'Open'],
])('%j reads "%s"', (facts, words) => {
  const texts = detailSegments({ ...PLACE, ...facts }, NOW).map(({ text }) => text);
  // Formatted times can hold a narrow no-break space before PM, so white space is made plain
  // before comparing.
  expect(texts.join(' · ').replace(/\s/g, ' ')).toBe(words);
});

// The last two give nothing for different reasons: no facts at all, and a distance without a mode.
test.each([
  [{ travelSeconds: 0, travelMeters: 999.6 }, 'walk', '1 min walk · 1000 m'],
  [{ travelSeconds: 61, travelMeters: 1000 }, 'bicycle', '2 min by bike · 1 km'],
  [{ travelMeters: 1250 }, 'drive', '1.3 km'],
  [{}, 'drive', undefined],
  [{ travelMeters: 5 }, undefined, undefined],
] as const)('travel of %j by %s reads %s', (place, mode, words) => {
  expect(travelText(place, mode)).toBe(words);
});

test('a link holds whatever the search was called', () => {
  // The query ends in half a surrogate pair, on which encodeURIComponent would throw. The origin
  // is set but nearUser is false, so no position may appear in the link.
  const search = {
    eventId: 'e',
    index: 0,
    query: 'fish & 🍟\ud83d',
    nearUser: false,
    origin: PLACE,
    places: [],
  };
  expect(searchUrl(search)).toBe('https://www.google.com/maps/search/?api=1&query=fish%20%26%20%F0%9F%8D%9F');
  expect(directionsUrl(PLACE, 'bicycle')).toMatch(/&destination_place_id=a%26b&travelmode=bicycling$/);
  expect(directionsUrl({ ...PLACE, directionsUri: 'https://own.example' })).toBe('https://own.example');
});

test('the whole world fills a frame of one tile, and ends short of the poles', () => {
  // At zoom 0 the world is 256 pixels wide, just like the frame. Longitude 90 lies at (90 + 180) /
  // 360, which is 75 per cent. Latitude 90 is clamped first, since the logarithm would be infinite
  // at the pole.
  const world = { latitude: 0, longitude: 0, zoom: 0 };
  const at = (latitude: number, longitude: number) =>
    markerPosition({ latitude, longitude }, world, 256, 256);
  expect(at(90, 90)).toEqual({ left: 75, top: expect.closeTo(0) });
  expect(at(-66.5133, -180)).toEqual({ left: 0, top: expect.closeTo(75) });
});

test('a map is asked for again only in another theme, or when a narrow block grows', () => {
  const light = (width: number): MapLook => ({ width, theme: 'light' });
  // Width 0 asks for nothing. 400 makes do with the picture for 500, 700 asks anew, and 900
  // doesn't, because the last one asked for is already wider than 640.
  const looks = [light(0), light(500), light(400), light(500), light(700), light(900)];
  let asked: MapLook | undefined;
  const widths = [...looks, { width: 300, theme: 'dark' } as const].map((look) => {
    asked = mapToAsk(asked, look);
    return asked?.width;
  });
  expect(widths).toEqual([undefined, 500, 500, 500, 700, 700, 300]);
});
