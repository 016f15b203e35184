import { expect, test } from 'vitest';
import { type Deferred, deferred } from '../../base/deferred.ts';
import { createHandClock } from '../../base/fixtures/hand-clock.fixture.ts';
import { type LocationReading, parseReading } from './location-reading.ts';
import { createMacLocation } from './mac-location.ts';

const MINUTE = 60_000;
const FIX = { latitude: 38.7, longitude: -9.1, capturedAt: '2026-10-05T09:00:00.0000000Z' };
const granted = (location: object) => JSON.stringify({ access: 'granted', location });

test.each([
  [`Looking…\r\n${granted({ ...FIX, accuracyMeters: 'near' })}\r\n`, { access: 'granted', location: FIX }],
  [granted({ ...FIX, latitude: 90.5 }), { access: 'granted' }],
  [granted({ ...FIX, capturedAt: '1' }), { access: 'granted' }],
])('reads %j', (output, reading) => {
  expect(parseReading(output)).toEqual(reading);
});

test.each(['', '7', '{"access":"maybe"}'])('does not read %j', (output) => {
  expect(() => parseReading(output)).toThrow();
});

function start(cacheReadings = true) {
  const clock = createHandClock();
  const readings: Deferred<LocationReading>[] = [];
  const opened: string[] = [];
  const location = createMacLocation({
    ...clock,
    cacheReadings,
    openSettings: async () => opened.push('settings'),
    read() {
      const reading = deferred<LocationReading>();
      readings.push(reading);
      return reading.promise;
    },
  });
  const answer = (access: LocationReading['access']) => readings.at(-1)?.resolve({ access, location: FIX });
  return { clock, location, readings, opened, answer };
}

test.each([
  ['a recent fix is sent as it is', true, 9, 1, FIX],
  ['an older one while the next takes too long', true, 11, 2, FIX],
  ['none of more than an hour', true, 61, 2, undefined],
  ['none from the future', true, -1, 1, undefined],
  ['none from far ahead, which is read anew', true, -11, 2, undefined],
  ['none that was held, where nothing is held', false, 1, 2, undefined],
])('%s', async (_, cacheReadings, minutes, reads, sent) => {
  const { clock, location, readings, answer } = start(cacheReadings);
  const first = Promise.all([location.forChat(), location.access()]);
  answer('granted');
  expect(await first).toEqual([FIX, 'granted']);
  clock.pass(minutes * MINUTE);
  const second = location.forChat();
  clock.pass(1_500);
  expect([await second, readings.length]).toEqual([sent, reads]);
});

test('a denial leads to the settings and sends no position, and a failure is no error', async () => {
  const { location, readings, opened, answer } = start();
  const failed = location.turnOn();
  readings[0]?.reject(new Error('timed out'));
  expect([await failed, opened]).toEqual(['unavailable', []]);
  const denied = location.turnOn();
  answer('denied');
  expect([await denied, opened, await location.forChat()]).toEqual(['denied', ['settings'], undefined]);
});

test('a reading that outlives its account reaches nobody', async () => {
  const { location, readings, answer } = start();
  const late = location.forChat();
  location.clear();
  answer('granted');
  expect(await late).toBeUndefined();
  void location.forChat();
  expect(readings).toHaveLength(2);
});
