import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { createBannerPoster } from './banner-poster.ts';
import { createNotificationPermission } from './notification-permission.ts';
import { createQuietBanners } from './quiet-banners.ts';
import { Screen } from './screen.fixture.ts';

function office() {
  const screen = new Screen();
  const meeting = { isOn: true };
  const openNoriva = vi.fn();
  const poster = createBannerPoster({ make: screen.make, delivered: () => undefined });
  const banners = createQuietBanners({ ...poster, inMeeting: () => meeting.isOn, openNoriva });
  const open = vi.fn();
  const post = (title: string) => banners.post({ title, body: 'x' }, () => open(title), title);
  const endMeeting = () => {
    meeting.isOn = false;
    banners.release();
  };
  return { ...banners, post, screen, open, openNoriva, endMeeting };
}

test('a banner of a meeting comes after it as it was', () => {
  const { post, close, release, screen, open, endMeeting } = office();
  const takeBack = post('taken back');
  post('read');
  const late = post('late');
  takeBack();
  close('read');
  release();
  expect(screen.texts()).toEqual([]);
  endMeeting();
  expect(screen.texts()).toEqual(['late: x']);
  late();
  expect(screen.texts()).toEqual([]);
  post('after');
  screen.banners[0]?.click();
  expect(open).toHaveBeenCalledWith('after');
});

test('several come as one', () => {
  const { post, screen, openNoriva, endMeeting } = office();
  for (const title of ['a', 'b', 'c']) post(title);
  endMeeting();
  expect(screen.texts()).toEqual(['Noriva: 3 updates while you were in a meeting']);
  screen.banners[0]?.click();
  expect(openNoriva).toHaveBeenCalled();
});

test('one that is held back goes with its account', () => {
  const { post, closeAll, screen, endMeeting } = office();
  post('hers');
  closeAll();
  endMeeting();
  expect(screen.texts()).toEqual([]);
});

test('what a Mac refuses while it still asks the person comes once they allow it', () => {
  vi.useFakeTimers();
  const screen = new Screen();
  const delivered = vi.fn();
  const { post } = createBannerPoster({ make: screen.make, delivered });
  screen.refuses = true;
  post({ title: 'early', body: 'x' }, () => {});
  const takeBack = post({ title: 'settled', body: 'x' }, () => {});
  takeBack();
  screen.refuses = false;
  vi.advanceTimersByTime(60_000);
  expect(screen.texts()).toEqual(['early: x']);
  expect(delivered.mock.calls).toEqual([[false], [false], [true]]);
  vi.useRealTimers();
});

test('the first moment for a banner is only marked, also for later starts', () => {
  const folder = mkdtempSync(join(tmpdir(), 'noriva-permission-'));
  const permission = (isSupported = true) =>
    createNotificationPermission({
      markerPath: join(folder, 'user', 'notifications-asked'),
      isSupported: () => isSupported,
    });
  const first = permission();
  expect([first.ready(), first.ready()]).toEqual([false, true]);
  expect(permission().ready()).toBe(true);
  expect(permission(false).ready()).toBe(false);

  // With this look a Mac asks the person.
  const isSupported = vi.fn(() => true);
  createNotificationPermission({ markerPath: join(folder, 'new'), isSupported }).ask();
  expect(isSupported).toHaveBeenCalled();
  rmSync(folder, { recursive: true });
});
