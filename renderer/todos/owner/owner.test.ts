import { expect, test } from 'vitest';
import type { Person } from '../../../main/library/people/person.ts';
import type { TodoDetail } from '../../../main/library/todos/todo.ts';
import type { OwnerInfo } from '../../../main/library/todos/todo-owner.ts';
import { candidates, isMine } from './owner-candidates.ts';
import { ownerInfoOf, ownerValue, ownerWord } from './owner-words.ts';

const LAYER = { phase1: true, phase2: true, phase3: false, phase4: false };
const person = (id: string, more: Partial<Person> = {}): Person => ({
  id,
  displayName: id,
  isSelf: false,
  blocked: false,
  emails: [],
  phones: [],
  voiceSamples: 0,
  ...more,
});
const priya = { personId: 'Priya', displayName: 'Priya', isSelf: false };

function detail(ownerInfo?: OwnerInfo, speakers?: number[]): TodoDetail {
  return {
    item: { id: 'a', title: 'A', executionQueued: false, ownerInfo },
    source: { sessionId: 's', speakers, excerpt: [] },
  };
}

test.each<[string, OwnerInfo | undefined, string | undefined, string, boolean]>([
  ['nothing is known', undefined, undefined, 'Me', true],
  ['somebody was chosen', { override: { kind: 'person' }, doer: priya }, 'Waiting on Priya', 'Priya', false],
  ['the chosen person was deleted', { override: { kind: 'person' } }, undefined, 'Me', true],
  [
    'a speaker was chosen',
    { override: { kind: 'speaker', speakerNo: 2 } },
    'Waiting on Speaker 2',
    'Speaker 2',
    false,
  ],
  [
    'somebody is guessed',
    {
      evidence: { basis: 'speaker', doerSpeakerNo: 2 },
      guess: { displayName: 'Priya', isSelf: false, source: 'mention' },
    },
    'Maybe Priya’s',
    'Priya?',
    true,
  ],
])('when %s', (_, info, word, value, mine) => {
  expect(ownerWord(info, [], LAYER)).toBe(word);
  expect(ownerWord(info, [], { ...LAYER, phase1: false })).toBeUndefined();
  expect(ownerValue(info, [], LAYER).text).toBe(value);
  expect(isMine(detail(info))).toBe(mine);
});

test('offers who spoke: each person once, then the speakers without a name', () => {
  const identity = (speakerNo: number, personId: string) => ({
    id: `${speakerNo}`,
    speakerNo,
    personId,
    displayName: personId,
    status: 'confirmed' as const,
    source: 'user',
  });
  const speakers = {
    identities: [identity(1, 'Mika'), identity(2, 'Priya'), identity(3, 'Blocked'), identity(6, 'Priya')],
    suggestions: [
      { id: 'a', speakerNo: 4, name: 'Elin', source: 'mention' },
      { id: 'b', speakerNo: 5, name: 'Tomás', source: 'voice' },
    ],
  };
  const people = [person('Mika', { isSelf: true }), person('Priya'), person('Blocked', { blocked: true })];
  const info: OwnerInfo = { override: { kind: 'speaker', speakerNo: 9 } };
  const offered = candidates(detail(info, [5, 1, 4, 2]), { people, speakers }, LAYER);
  expect(offered.map(({ label, hint, on }) => [label, hint, on])).toEqual([
    ['Priya', undefined, false],
    ['Speaker 4', 'Maybe Elin', false],
    ['Speaker 5', undefined, false],
    ['Speaker 9', undefined, true],
  ]);
});

test('a to-do that is being written shows whom it will be for', () => {
  const shown = (choice: Parameters<typeof ownerInfoOf>[0]) =>
    ownerValue(ownerInfoOf(choice), [], LAYER).text;
  expect(shown({ kind: 'name', name: 'Jun' })).toBe('Jun');
  expect(shown({ kind: 'person', personId: 'p', displayName: 'Elin' })).toBe('Elin');
  expect(shown({ kind: 'me' })).toBe('Me');
  expect(shown(undefined)).toBe('Me');
});
