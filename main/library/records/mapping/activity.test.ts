import { expect, test } from 'vitest';
import type { StoredRecord } from '../../../base/values/stored-values.ts';
import { event } from '../../../conversation/events/log.fixture.ts';
import { activityCapturesOf, chatActivityOf } from './activity.ts';

const AT = 1_700_000_000_000;
const timestamp = new Date(AT).toISOString();
const said = (customMetadata: StoredRecord, author = 'user_mika') =>
  event({ author, timestamp, customMetadata });
const spoken = (audioOffset: number, duration?: number) => ({
  type: 'audio_transcription',
  audioOffset,
  duration,
});

test.each([
  [
    'typed',
    'voice',
    [said({}), said({}, 'quenby_agent'), event({ timestamp: 'never' })],
    [[`c+${AT}`, 'typed', 0]],
  ],
  [
    'spoken twice at one time',
    'voice',
    [said(spoken(AT, 1)), said(spoken(AT, 4200), 'Speaker 1')],
    [[`c@${AT}`, 'voice', 4200]],
  ],
  [
    'spoken without a time of day',
    'voice',
    [said(spoken(12_000)), said({ audioId: 'a' })],
    [['c', 'voice', 0]],
  ],
  ['spoken in a chat that is for typing', 'text', [said(spoken(AT))], []],
])('a chat: %s', (_case, deviceSessionType, events, captures) => {
  const chats = [
    { session: { id: 'c', createTime: timestamp, deviceSessionType }, activity: chatActivityOf(events) },
  ];
  const found = activityCapturesOf({ userId: 'user_mika', recordings: [], chats, includeRemoved: false });
  expect(found.map(({ key, kind, durationMs }) => [key, kind, durationMs])).toEqual(captures);
});

test('only the user’s own recordings count, and removed ones on request', () => {
  const audioProfiles = {
    kept: { startTime: 1, status: 'success', durationMillis: 60, detectedSpeechDurationMillis: 0 },
    theirs: { startTime: 2, userId: 'user_jonas' },
    undated: {},
  };
  const removedAudio = {
    kept: { startTime: 9 },
    gone: { startTime: 3, detectedSpeechDurationMillis: 7, userId: 'user_mika' },
  };
  const capturesOf = (userProfiles: StoredRecord, includeRemoved: boolean) => {
    const recordings = [{ id: 'r', state: { audioProfiles, removedAudio, userProfiles } }];
    return activityCapturesOf({ userId: 'user_mika', recordings, chats: [], includeRemoved });
  };
  const kept = { key: 'r:kept', startMs: 1, durationMs: 60, kind: 'recording', noSpeech: true };
  const gone = { key: 'r:gone', startMs: 3, durationMs: 7, kind: 'recording', noSpeech: false };

  expect(capturesOf({ user_mika: {}, agent: {} }, false)).toEqual([kept]);
  expect(capturesOf({ user_mika: {} }, true)).toEqual([kept, gone]);
  expect(capturesOf({ user_mika: {}, user_jonas: {} }, true)).toEqual([gone]);
});
