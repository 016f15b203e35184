import { expect, test } from 'vitest';
import type { Person } from '../../../main/library/people/person.ts';
import { namesOf } from '../../kit/sessions/session-names.ts';
import { createLines } from '../transcript/lines.ts';
import { isPicked, type LinePick, leftAfter, linesOfPick, undoOf, withToggled } from './line-pick.ts';
import { reachWords } from './reach-words.ts';
import { peopleChoices, quoted, subjectOf } from './who-subject.ts';

const person = (id: string, displayName: string, more?: Partial<Person>): Person => ({
  id,
  displayName,
  isSelf: false,
  blocked: false,
  emails: [],
  phones: [],
  voiceSamples: 0,
  ...more,
});
const mika = person('mika', 'Mika', { isSelf: true });
const aiko = person('aiko', 'Aiko');
const ken = person('ken', 'Ken Mori');
const blocked = person('gone', 'Kenta', { blocked: true });
const PEOPLE = [mika, aiko, ken, blocked];

const names = namesOf({ phase1: true, phase2: true, phase3: true, phase4: false }, PEOPLE, {
  identities: [
    { id: 'i', speakerNo: 1, personId: 'aiko', displayName: 'Aiko', status: 'confirmed', source: '' },
  ],
  suggestions: [{ id: 'g', speakerNo: 2, name: 'Ken Mori', source: 'voice' }],
});
const said: [author: string, text: string, correction?: number][] = [
  ['Speaker 1', 'Good morning.'],
  ['Speaker 2', 'Morning!'],
  ['Speaker 2', 'The ferry leaves at nine.'],
  ['Speaker 1', 'Then we leave at eight.'],
  ['Speaker 1', 'Or earlier.', 1],
];
const lines = createLines(names)(
  said.map(([author, text, correction], place) => ({ author, text, correction, eventId: `e${place}` })),
);

test('a speaker is asked about by their longest line, a line by itself', () => {
  expect(subjectOf([2], undefined, lines, names)).toMatchObject({
    title: 'Who is Speaker 2?',
    quote: { text: 'The ferry leaves at nine.' },
    fromCount: 2,
    guess: { id: 'g' },
    eventId: undefined,
  });
  expect(subjectOf([1], lines[0], lines, names)).toMatchObject({
    title: 'Who said this?',
    quote: { text: 'Good morning.' },
    fromCount: 3,
    person: aiko,
    eventId: 'e0',
  });
  expect([quoted('a'.repeat(140)).length, quoted('a'.repeat(141))]).toEqual([140, `${'a'.repeat(139)}…`]);
});

test.each([
  ['', ['Aiko', 'Ken Mori'], undefined],
  ['  KEN ', ['Ken Mori'], 'KEN'],
  ['ken mori', ['Ken Mori'], undefined],
  ['Kenta', [], undefined],
  ['n'.repeat(201), [], undefined],
])('"%s" finds people, and a name that nobody has can be added', (search, found, newName) => {
  const choices = peopleChoices(PEOPLE, search);
  expect([choices.people.map(({ displayName }) => displayName), choices.newName]).toEqual([found, newName]);
});

test('what a change would mean is said from where the user stands', () => {
  const subject = subjectOf([1], lines[0], lines, names);
  const own = { ...subject, fromIsSelf: true };
  expect([
    reachWords(subject, ken).justThis.hint,
    reachWords(subject, mika).justThis.hint,
    reachWords(own, ken).justThis.hint,
    reachWords(own, ken).all.title,
  ]).toEqual([
    '1 line → Ken Mori · 2 stay Aiko',
    '1 line → you · 2 stay Aiko',
    '1 line → Ken Mori · 2 stay yours',
    'All 3 of your lines',
  ]);
});

test('picked lines can be given back to whoever each was before', () => {
  const begun: LinePick = { person: ken, fromSpeaker: 1, movedId: 'e0', picked: new Map() };
  const pick = lines.filter(({ index }) => index !== 1).reduce(withToggled, begun);
  expect(lines.map((line) => isPicked(pick, line))).toEqual([true, false, true, true, true]);
  expect(linesOfPick(lines, begun).map(({ index }) => index)).toEqual([0, 3, 4]);
  const [third] = lines.slice(3);
  expect(undoOf(third ? withToggled(pick, third) : pick)).toEqual([
    { eventId: 'e2', speakerNo: null },
    { eventId: 'e4', speakerNo: 1 },
  ]);
});

test('lines that are tapped while others move stay picked', () => {
  const sent: LinePick = { person: ken, fromSpeaker: 1, movedId: 'e0', picked: new Map([['e3', undefined]]) };
  const tapped = lines.slice(4).reduce(withToggled, sent);
  expect([...(leftAfter(sent, tapped)?.picked.keys() ?? [])]).toEqual(['e4']);
  expect(leftAfter(sent, sent)).toBeUndefined();
  const another = { ...sent, movedId: 'e1' };
  expect(leftAfter(sent, another)).toBe(another);
});
