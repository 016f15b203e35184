import { expect, test } from 'vitest';
import type { Person } from '../../../main/library/people/person.ts';
import type { TranscriptTurn } from '../../../main/library/transcript/transcript-turn.ts';
import { namesOf } from '../../kit/sessions/session-names.ts';
import { createLines, groupsOf, linesOfSpeaker } from './lines.ts';
import { createTimeline, followDelta } from './playing-line.ts';

const person = (id: string, displayName: string, isSelf = false): Person => ({
  id,
  displayName,
  isSelf,
  blocked: false,
  emails: [],
  phones: [],
  voiceSamples: 0,
});
const identity = (speakerNo: number, personId: string) => ({
  id: `${speakerNo}`,
  speakerNo,
  personId,
  displayName: '',
  status: 'confirmed' as const,
  source: '',
});
const names = namesOf(
  { phase1: true, phase2: true, phase3: false, phase4: false },
  [person('mika', 'Mika', true), person('aiko', 'Aiko')],
  {
    identities: [identity(1, 'aiko'), identity(3, 'aiko'), identity(4, 'mika')],
    suggestions: [
      { id: 'seen', speakerNo: 2, name: 'Ken', source: 'mention' },
      { id: 'unseen', speakerNo: 5, name: 'Ken', source: 'voice' },
    ],
  },
);

const said = (...speakers: number[]): TranscriptTurn[] =>
  speakers.map((speaker, place) => ({ author: `Speaker ${speaker}`, text: '', eventId: `e${place}` }));

test('speakers who are one person are one group: the user first, then those with names', () => {
  const lines = createLines(names)(said(2, 1, 3, 5, 4, 1));
  expect(groupsOf(lines, names).map(({ label, speakerNos, count }) => [label, speakerNos, count])).toEqual([
    ['You', [4], 1],
    ['Aiko', [1, 3], 3],
    ['Ken?', [2], 1],
    ['Speaker 5', [5], 1],
  ]);
  const shown = linesOfSpeaker(lines, 3, names, 'e0');
  expect(shown.map(({ index }) => index)).toEqual([0, 1, 2, 5]);
});

test('lines that were read already stay the same when more are read', () => {
  const linesOf = createLines(names);
  const [first, second] = said(1, 2);
  if (!first || !second) throw new Error('Nobody speaks.');
  expect(linesOf([first, second])[0]).toBe(linesOf([first])[0]);
});

const at = (offsetMs: number | undefined, audioId = 'a'): TranscriptTurn => ({ text: '', offsetMs, audioId });

test.each([
  ['before the first line', 500, -1],
  ['within a line', 2500, 1],
  ['where two begin together', 3000, 3],
  ['in what another recording holds too', 4500, 3],
  ['after the last', 99_000, 5],
])('%s, the line heard is the right one', (_, ms, index) => {
  const timeline = createTimeline(
    [at(1000), at(2000), at(3000), at(3000), at(4000, 'b'), at(5000), at(undefined)],
    'a',
  );
  expect(timeline.currentTurn(ms)).toBe(index);
  expect(timeline.lastOffset).toBe(5000);
});

test.each([
  [250, 0],
  [550, 0],
  [700, 320],
  [-100, -480],
])('a line at %i of a view of 1000 moves by %i', (top, delta) => {
  expect(followDelta(top, 1000)).toBe(delta);
});
