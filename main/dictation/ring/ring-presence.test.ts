/*
 * Drives a ring's presence with a clock moved by hand, and checks what it reports and whom it
 * shows as holder. `present` sets up both tests alike: reports gather in a list, and idle time is
 * simply the time passed since the start. One test reads that list and the pending timers, the
 * other feeds in daemon answers and reads the view.
 */
import { expect, test } from 'vitest';
import { createHandClock } from '../../base/fixtures/hand-clock.fixture.ts';
import { createRingPresence, type PresenceReport } from './ring-presence.ts';

function present() {
  const clock = createHandClock();
  const begun = clock.now();
  const reports: PresenceReport[] = [];
  const presence = createRingPresence({
    idleSeconds: () => (clock.now() - begun) / 1000,
    send: (report) => reports.push(report),
    changed: () => undefined,
    schedule: clock.schedule,
  });
  return { clock, reports, presence };
}

test('reports what changed, a claim always, and looks for itself only while the ring is on', () => {
  const { clock, reports, presence } = present();
  presence.update({ enabled: true });
  presence.claim();
  // Once 30 s have passed idle, a poll reports `active: false`; the polls before and after it have
  // nothing new to send.
  clock.pass(60_000);
  presence.update({ enabled: false, locked: true });
  const here = { enabled: true, awake: true, active: true, busy: false };
  expect(reports).toEqual([
    here,
    { ...here, claim: true },
    { ...here, active: false },
    { enabled: false, awake: false, active: false, busy: false },
  ]);
  expect(clock.untilNext()).toBeUndefined();
});

test('only the holder keeps its view through a short silence of the daemon', () => {
  const { clock, presence } = present();
  const holder = { deviceId: 'studio', name: 'Studio' };
  presence.daemon({ holder, you: false, epoch: 1 });
  presence.daemon(undefined);
  expect(presence.view()).toEqual({ known: false, you: false });

  for (const epoch of [2, 3]) {
    presence.daemon({ holder, you: true, epoch });
    presence.daemon(undefined);
    clock.pass(19_999);
    // A repeated silence doesn't start the 20 s again: in the last round they end 1 ms later.
    presence.daemon(undefined);
    expect(presence.view()).toEqual({ known: true, you: true, name: 'Studio' });
  }
  clock.pass(1);
  expect(presence.view().known).toBe(false);
});
