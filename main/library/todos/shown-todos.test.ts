/*
 * Checks two decisions that build on each other: whose a to-do is, and whether the list shows it.
 * The first test goes through a table of what may be known of the doer; the second combines the
 * outcome with the collection switches and their history.
 */
import { expect, test } from 'vitest';
import type { Person } from '../people/person.ts';
import type { TodoCollection } from '../settings/todo-settings.ts';
import { DEFAULT_COLLECTION, shownInTodo } from './shown-todos.ts';
import type { OwnerInfo } from './todo-owner.ts';
import { resolveOwnership } from './todo-ownership.ts';

/**
 * The id equals the name, so expected results can be written with names alone.
 */
const person = (displayName: string, more: Partial<Person> = {}): Person => ({
  id: displayName,
  displayName,
  isSelf: false,
  blocked: false,
  emails: [],
  phones: [],
  voiceSamples: 0,
  ...more,
});
const PEOPLE = [person('Mika', { isSelf: true }), person('Aiko Mori', { metadata: { aliases: ['Aiko'] } })];
const aiko = { personId: 'Aiko Mori', displayName: 'Aiko Mori', isSelf: false };
const guess = { displayName: 'Aiko', isSelf: false, source: 'mention' as const };

/**
 * Each row holds the name of the case, what is known, and the expected owner.
 */
const OWNERS: [string, OwnerInfo | undefined, ReturnType<typeof resolveOwnership>][] = [
  ['nothing known', undefined, { kind: 'mine' }],
  [
    'chosen: a person',
    { override: { kind: 'person' }, doer: aiko },
    { kind: 'others', doer: named('Aiko Mori') },
  ],
  ['chosen: a person nobody knows', { override: { kind: 'person' } }, { kind: 'mine' }],
  [
    'chosen: a speaker',
    { override: { kind: 'speaker', speakerNo: 3 } },
    { kind: 'others', doer: { speakerNo: 3 } },
  ],
  ['chosen: a name', { override: { kind: 'name', name: 'Ken' } }, { kind: 'others', doer: { name: 'Ken' } }],
  ['heard: an alias', heard('named', ' aiko '), { kind: 'others', doer: named('Aiko Mori') }],
  ['heard: the user', heard('named', 'mika'), { kind: 'mine' }],
  ['heard: a stranger', heard('named', 'Ken'), { kind: 'others', doer: { name: 'Ken' } }],
  ['a group', heard('group'), { kind: 'shared' }],
  ['a speaker with a guess', { ...heard('speaker'), guess }, { kind: 'unclear', doer: { name: 'Aiko' } }],
  [
    'a speaker who sounds like somebody',
    { ...heard('speaker', 'Ken'), guess: { ...guess, source: 'voice' } },
    { kind: 'unclear', doer: { name: 'Ken' } },
  ],
];

/**
 * Has to be a function declaration, as `OWNERS` calls it further up while the module loads; a
 * `const` would not be set by then. The same goes for `heard`.
 */
function named(personId: string) {
  return { name: personId, personId };
}

function heard(basis: 'named' | 'group' | 'speaker', doerName?: string): OwnerInfo {
  return { evidence: { basis, doerName } };
}

test.each(OWNERS)('%s', (_case, info, expected) => {
  // The callback accepts guesses from any source but 'voice', which is the source in the last row.
  expect(resolveOwnership(info, PEOPLE, (source) => source !== 'voice')).toEqual(expected);
});

test('a change of the setting counts for the to-dos made after it', () => {
  // Collection was on until 12:00 and is off since.
  const off: TodoCollection = {
    ...DEFAULT_COLLECTION,
    enabled: false,
    history: [{ key: 'enabled', was: true, until: '2026-01-05T12:00:00.000Z' }],
  };
  const found = (hour: string, ownerInfo?: OwnerInfo) => ({
    extractedBy: 'summary',
    createdAt: `2026-01-05T${hour}:00:00.000Z`,
    ownerInfo,
  });
  // 11:00 lies before the end of the history entry, so its `was` counts; for 13:00 no entry ends
  // later and the present value, false, decides.
  expect(shownInTodo(found('11'), off, PEOPLE)).toBe(true);
  expect(shownInTodo(found('13'), off, PEOPLE)).toBe(false);
  // Without a time of its own a to-do goes by the present setting.
  expect(shownInTodo({ ...found('13'), createdAt: undefined }, off, PEOPLE)).toBe(false);
  expect(shownInTodo({ ...found('13'), extractedBy: 'user' }, off, PEOPLE)).toBe(true);

  const others = heard('named', 'Aiko');
  // With people known, this is somebody else's and falls under `othersFollowUps`, which is off.
  // Without them it falls under `enabled`, which is on.
  expect(shownInTodo(found('11', others), DEFAULT_COLLECTION, PEOPLE)).toBe(false);
  expect(shownInTodo(found('11', others), DEFAULT_COLLECTION, undefined)).toBe(true);
  const tracked: OwnerInfo = { override: { kind: 'name', name: 'Ken', tracked: true } };
  expect(shownInTodo(found('11', tracked), DEFAULT_COLLECTION, PEOPLE)).toBe(true);
  // A doer found for a mere speaker does not make the to-do somebody else's here, because
  // `shownInTodo` takes speaker labels away first.
  const labelled: OwnerInfo = { ...heard('speaker'), doer: aiko };
  expect(shownInTodo(found('11', labelled), DEFAULT_COLLECTION, PEOPLE)).toBe(true);
});
