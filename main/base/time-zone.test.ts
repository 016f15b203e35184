import { expect, test, vi } from 'vitest';
import { setTimeZone, timeZone } from './time-zone.ts';

test('after a journey, programs that are started ask the system where they are, unless they were told before', () => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  setTimeZone('Asia/Tokyo');
  expect([process.env.TZ, timeZone()]).toEqual(['Asia/Tokyo', 'Asia/Tokyo']);
  vi.stubEnv('TZ', undefined);
  setTimeZone('Asia/Tokyo');
  expect(process.env.TZ).toBeUndefined();
});
