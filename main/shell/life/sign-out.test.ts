import { setImmediate as settled } from 'node:timers/promises';
import { beforeEach, expect, test, vi } from 'vitest';
import { createHandClock, type HandClock } from '../../base/fixtures/hand-clock.fixture.ts';
import { createMeetingEndWait } from './meeting-end-wait.ts';
import { createBeforeSignOut } from './sign-out.ts';

const MEETING = 'Notes are being taken on a meeting.';
const ONE_UNSENT = "1 message hasn't been sent yet.";
const PERHAPS_UNSENT = "There may be messages that haven't been sent yet.";
const TWO_UNSENT = "2 messages haven't been sent yet.";

let clock: HandClock;
beforeEach(() => {
  clock = createHandClock();
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
});

interface Situation {
  /** The writes that no account has taken over yet. */
  waiting?: number;
  /** As many of them the account's outbox fails to take. */
  stuck?: number;
  offline?: boolean;
  meeting?: boolean;
  /** The store in which they wait can't be read. */
  unreadable?: boolean;
  /** The question that the person cancels. */
  cancels?: string;
}

function signedIn({ waiting = 0, stuck = 0, offline, unreadable, meeting = false, cancels }: Situation) {
  const happened: string[] = [];
  /** What had happened each time that the pages were asked for their last words. */
  const lastWords: string[][] = [];
  const meetingEnds = createMeetingEndWait(clock.schedule);
  let unattributed = waiting;
  const beforeSignOut = createBeforeSignOut({
    async ask({ message }) {
      happened.push(message);
      return message !== cancels;
    },
    takeLastWords: async () => void lastWords.push([...happened]),
    async mint() {
      if (offline) throw new TypeError('fetch failed');
    },
    outbox: {
      async unattributed() {
        if (unreadable) throw new Error('The Keychain is not available.');
        return unattributed;
      },
      async open() {
        unattributed = stuck;
      },
      discardUnattributed: async () => void happened.push('discarded'),
    },
    meetingEnds,
    meetings: {
      underWay: () => meeting,
      liveId: () => 'm1',
      end: () => happened.push('meeting told to end'),
    },
    beginDraining: async () => void happened.push('agents told'),
  });
  return { beforeSignOut, happened, lastWords, meetingEnds };
}

test.each<[string, Situation, boolean, string[]]>([
  ['nothing stands against it', {}, true, ['agents told']],
  ['the writes find their account', { waiting: 2 }, true, ['agents told']],
  ['offline', { waiting: 2, offline: true }, true, [TWO_UNSENT, 'discarded', 'agents told']],
  ['offline, and cancelled', { waiting: 1, offline: true, cancels: ONE_UNSENT }, false, [ONE_UNSENT]],
  [
    'the outbox fails to take a write',
    { waiting: 2, stuck: 1 },
    true,
    [ONE_UNSENT, 'discarded', 'agents told'],
  ],
  [
    'nobody knows whether writes wait',
    { unreadable: true, cancels: PERHAPS_UNSENT },
    false,
    [PERHAPS_UNSENT],
  ],
  ['the meeting goes on', { meeting: true, cancels: MEETING }, false, [MEETING]],
  [
    'the writes are kept after all',
    { meeting: true, waiting: 1, offline: true, cancels: ONE_UNSENT },
    false,
    [MEETING, ONE_UNSENT],
  ],
])('a sign-out when %s', async (_case, situation, goesOn, steps) => {
  const { beforeSignOut, happened, lastWords } = signedIn(situation);
  expect(await beforeSignOut()).toBe(goesOn);
  expect(happened).toEqual(steps);
  // First of all, and again when nothing but the agents stays behind.
  expect(lastWords).toEqual(goesOn ? [[], steps.slice(0, -1)] : [[]]);
});

test('waits until the end of the meeting has arrived, and asks two clicks one question', async () => {
  const { beforeSignOut, happened, meetingEnds } = signedIn({ meeting: true });
  const both = Promise.all([beforeSignOut(), beforeSignOut()]);
  await settled();
  expect(happened).toEqual([MEETING, 'meeting told to end']);
  meetingEnds.settled('another');
  await settled();
  expect(happened).not.toContain('agents told');
  meetingEnds.settled('m1');
  expect(await both).toEqual([true, true]);
  expect(clock.untilNext()).toBeUndefined();
  expect(console.info).not.toHaveBeenCalled();
});

test('does not wait longer than 20 seconds for the end of the meeting', async () => {
  const { beforeSignOut, happened } = signedIn({ meeting: true });
  const signedOut = beforeSignOut();
  await settled();
  clock.pass(19_999);
  await settled();
  expect(happened).not.toContain('agents told');
  clock.pass(1);
  expect(await signedOut).toBe(true);
  expect(console.info).toHaveBeenCalledWith(
    '[meeting] signing out before the meeting’s End reached the server',
  );
});
