/*
 * Checks the level and percent of the meter around the warning threshold, over the limit, and with
 * a limit that is null or zero.
 */
import { expect, test } from 'vitest';
import { cloudMeter } from './cloud-meter.ts';

test.each([
  ['just below the warning', { used: 799, limit: 1000, full: false }, 'ok', 79.9],
  ['at the warning', { used: 800, limit: 1000, full: false }, 'warn', 80],
  ['over the limit, but not said to be full', { used: 1200, limit: 1000, full: false }, 'warn', 100],
  ['full without a limit', { used: 5, limit: null, full: true }, 'out', 100],
  ['without a limit', { used: 5, limit: null, full: false }, 'ok', undefined],
  ['no storage at all', { used: 0, limit: 0, full: false }, 'ok', 0],
])('the meter of a cloud storage %s', (_, cloud, level, percent) => {
  // Where no percent is expected, only the level is compared.
  expect(cloudMeter(cloud)).toMatchObject({ level, ...(percent !== undefined && { percent }) });
});
