import { expect, test } from 'vitest';
import type { LiveMeeting } from '../../../main/live/live-meeting.ts';
import {
  meetingLength,
  missedMinutes,
  NOTHING_UNSEEN,
  offersWhatDidIMiss,
  unseenIn,
} from './unseen-speech.ts';

/** A meeting with lines of half a minute. */
function meetingOf(lines: string, more: Partial<LiveMeeting> = {}): LiveMeeting {
  return {
    meetingId: 'meeting',
    appName: 'Calls',
    startedAt: '2026-01-05T09:00:00.000Z',
    state: 'live',
    paused: false,
    pausedMs: 0,
    lines: [...lines].map((id, place) => ({
      id,
      who: 'You',
      text: id,
      startMs: place * 30_000,
      endMs: (place + 1) * 30_000,
    })),
    partial: '',
    notes: '',
    notesRev: 0,
    liveText: true,
    ...more,
  };
}

const gapOf = ({ fromId, toId, speechMs }: typeof NOTHING_UNSEEN) => `${fromId}–${toId}: ${speechMs / 1000}`;

test('what was said while nobody looked is one gap, until the user has caught up', () => {
  const seen = unseenIn(meetingOf('ab'), NOTHING_UNSEEN, true);
  const missed = unseenIn(meetingOf('abcd'), seen, false);
  expect(gapOf(missed)).toBe('c–d: 60');
  const readOn = unseenIn(meetingOf('abcdef'), missed, true);
  expect(gapOf(readOn)).toBe('c–d: 60');
  const missedAgain = unseenIn(meetingOf('abcdefg'), readOn, false);
  expect(gapOf(missedAgain)).toBe('c–g: 90');

  const panelBehind = unseenIn(meetingOf('abcdefg', { panelSeenThrough: 'd' }), missedAgain, false);
  expect(gapOf(panelBehind)).toBe('c–g: 90');
  const readInPanel = unseenIn(meetingOf('abcdefgh', { panelSeenThrough: 'g' }), missedAgain, false);
  expect(gapOf(readInPanel)).toBe('h–h: 30');
});

test('two minutes of speech are worth asking about, while the meeting lasts and has live text', () => {
  const meeting = meetingOf('abcd');
  const unseen = unseenIn(meeting, NOTHING_UNSEEN, false);
  expect(offersWhatDidIMiss(meeting, unseen)).toBe(true);
  expect(offersWhatDidIMiss(meeting, { ...unseen, speechMs: 119_999 })).toBe(false);
  expect(offersWhatDidIMiss({ ...meeting, state: 'ended' }, unseen)).toBe(false);
  expect(offersWhatDidIMiss({ ...meeting, liveText: false }, unseen)).toBe(false);
  expect(missedMinutes(meeting.lines, unseen)).toBe(2);
  const long = meetingOf('abcdefghijklmnopqrstu');
  expect(missedMinutes(long.lines, unseenIn(long, NOTHING_UNSEEN, false))).toBe(11);
  expect(missedMinutes(meeting.lines, { ...unseen, fromId: 'gone' })).toBe(2);
});

test('a meeting does not grow longer while it pauses', () => {
  const paused = { startedAt: '2026-01-05T09:00:00Z', pausedMs: 60_000, pausedAt: '2026-01-05T09:10:00Z' };
  const at = (time: string) => meetingLength(paused, Date.parse(`2026-01-05T${time}Z`)) / 60_000;
  expect([at('09:11:00'), at('09:30:00')]).toEqual([9, 9]);
  expect(meetingLength({ ...paused, pausedAt: undefined, endedAt: '2026-01-05T09:05:00Z' }, 0)).toBe(240_000);
});
