import { expect, test } from 'vitest';
import { isThanksgivingRegion, shortTimeHourCycle, systemHourCycle, systemRegion } from './system-clock.ts';

test.each([
  ['HH:mm', 'h23'],
  ['h:mm tt', 'h12'],
  ["h:mm 'Hours'", 'h12'],
  ["'um' H:mm 'Uhr", 'h23'],
  ['', undefined],
  [undefined, undefined],
])('the short time format %j means %s', (format, cycle) => {
  expect(shortTimeHourCycle(format)).toBe(cycle);
});

test('a forced clock of macOS decides, the 24 hours first', () => {
  expect(systemHourCycle('darwin', () => true)).toBe('h23');
  expect(systemHourCycle('darwin', (key) => key === 'AppleICUForce12HourTime')).toBe('h12');
  expect(systemHourCycle('darwin', () => false)).toBeUndefined();
  expect(systemHourCycle('darwin', () => JSON.parse('unreadable'))).toBeUndefined();
  expect(
    systemHourCycle(
      'win32',
      () => true,
      () => 'h:mm',
    ),
  ).toBe('h12');
});

test('the home region is the system’s, in any case of letters', () => {
  expect(isThanksgivingRegion(systemRegion('darwin', 'us'))).toBe(true);
  expect(isThanksgivingRegion(systemRegion('darwin', ''))).toBe(false);
  expect(isThanksgivingRegion(systemRegion('win32', 'US', () => 'CA'))).toBe(false);
});
