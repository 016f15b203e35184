import { expect, test } from 'vitest';
import type { AgentsView } from '../../../main/agents/computer/agents-status.ts';
import { formatAccelerator } from '../../kit/formats/accelerator.ts';
import { guidedGroups, progressOf } from '../guide/guided-steps.ts';
import { canStartMeetingNotes, shownMeeting } from '../meeting/shown-meeting.ts';
import { batteryStep, batteryTier } from '../ring/ring-levels.ts';
import { type RingState, ringStanding } from '../ring/ring-standing.ts';
import { footerLine } from './footer-lines.ts';

test.each<[Partial<AgentsView>, string | undefined, string?]>([
  [{ state: 'not_set_up', connecting: true, connectError: 'No' }, 'Connecting'],
  [{ state: 'not_set_up', connectError: 'No' }, "Couldn't connect", 'retry'],
  [{ state: 'not_set_up' }, "Agents aren't set up", 'set-up'],
  [{ state: 'not_running' }, 'Connecting'],
  [{ providers: { claude: { available: false } } }, 'Your agents need setting up'],
  [{ providers: { claude: { available: false, paused: true } } }, undefined],
])('what is said of the agents: %j', (status, text, action = undefined) => {
  const line = footerLine({ state: 'ready', providers: null, devices: [], ...status });
  expect([line?.text.slice(0, text?.length), line?.action]).toEqual([text, action]);
});

test.each<[Partial<RingState>, string, string, string?]>([
  [{}, 'Connected', 'success'],
  [{ enabled: false }, 'Not set up on this computer', 'idle', 'set-up'],
  [
    { status: 'paused', reason: 'another_computer', holderName: 'Studio' },
    'Tap to type goes to Studio',
    'idle',
    'use-here',
  ],
  [{ status: 'blocked', reason: 'awaiting_holder' }, 'Connecting ring…', 'idle'],
  [{ status: 'preparing', reason: 'busy_receipt' }, expect.any(String), 'danger', 'discard-receipt'],
  [{ status: 'preparing', reason: 'busy_handoff' }, 'Ring connected · waiting', 'idle'],
  [{ status: 'paused', reason: 'retry_timeout' }, 'Auto-connect stopped', 'danger', 'retry'],
  [{ status: 'blocked', reason: 'unheard_of' }, 'Ring needs attention', 'danger', 'retry'],
])('what is said of the ring: %j', (ring, words, colour, action = undefined) => {
  const { text, tone, next } = ringStanding({ enabled: true, status: 'ready', ...ring });
  expect([text, tone, next?.action]).toEqual([words, colour, action]);
});

test.each([
  [-4, 0, 'critical'],
  [3, 5, 'critical'],
  [10, 10, 'critical'],
  [11, 15, 'low'],
  [21, 30, 'ok'],
  [99, 100, 'ok'],
])('a charge of %i', (percent, step, tier) => {
  expect([batteryStep(percent), batteryTier(percent)]).toEqual([step, tier]);
});

test('only the steps that are offered count', () => {
  const met = ['ask', 'agent', 'meeting', 'connect'] as const;
  expect(progressOf(guidedGroups(false), met)).toEqual({ done: ['ask', 'connect'], total: 5, next: 'todo' });
  expect(progressOf(guidedGroups(true), met)).toMatchObject({ done: { length: 3 }, total: 7 });
});

test('a meeting has its row until it is a session that the core no longer notes', () => {
  const live = { meetingId: 'm', state: 'ended', startedAt: 'live', paused: true, pausedMs: 9 } as const;
  const active = { appName: 'Zoom', startedAt: 'core', paused: false };
  const idle = { enabled: false, active: null };
  expect(shownMeeting(live, idle)).toMatchObject({ startedAt: 'live', ended: true });
  expect(shownMeeting({ ...live, sessionId: 's' }, idle)).toBeUndefined();
  const noted = shownMeeting({ ...live, sessionId: 's', state: 'live' }, { enabled: true, active });
  expect(noted).toMatchObject({ startedAt: 'core', paused: true, pausedMs: 9 });
  expect([canStartMeetingNotes(idle, 5), canStartMeetingNotes(idle, undefined)]).toEqual([true, false]);
});

test.each([
  ['Control+Alt+M', 'darwin', '⌃⌥M'],
  ['Shift+Command+Space', 'darwin', '⇧⌘ Space'],
  ['Control+Shift+Return', 'win32', 'Ctrl+Shift+Enter'],
  ['Hyper+?!', 'win32', 'Hyper+?!'],
] as const)('the shortcut %s on %s', (accelerator, platform, label) => {
  expect(formatAccelerator(accelerator, platform)).toBe(label);
});
