import { expect, onTestFinished, test } from 'vitest';
import { chooseLanguage } from '../../../catalogs/app-language.ts';
import type { Person } from '../../../main/library/people/person.ts';
import type { SpeakerIdentity, SpeakerSuggestion } from '../../../main/library/people/speakers.ts';
import type { TranscriptPage } from '../../../main/library/transcript/transcript-turn.ts';
import { fakeBridge } from '../page.fixture.ts';
import { allTurns } from './all-turns.ts';
import { authorOf, keyOf, NONE, namedPeople, namesOf, selfName, speakerInitials } from './session-names.ts';

const person = (id: string, displayName: string, isSelf = false): Person => ({
  id,
  displayName,
  isSelf,
  blocked: false,
  emails: [],
  phones: [],
  voiceSamples: 0,
});
const identity = (
  speakerNo: number,
  personId: string,
  status: SpeakerIdentity['status'] = 'confirmed',
): SpeakerIdentity => ({
  id: `${speakerNo}`,
  speakerNo,
  personId,
  displayName: `Once ${personId}`,
  status,
  source: '',
});
const suggestion = (speakerNo: number, more: Partial<SpeakerSuggestion>): SpeakerSuggestion => ({
  id: `${speakerNo}`,
  speakerNo,
  source: 'mention',
  ...more,
});

const PEOPLE = [person('mika', 'Mika', true), person('aiko', 'Aiko')];
const names = namesOf({ phase1: true, phase2: true, phase3: false, phase4: false }, PEOPLE, {
  identities: [
    identity(1, 'mika'),
    identity(2, 'ken', 'auto_confirmed'),
    identity(2, 'aiko'),
    identity(2, 'mika'),
    identity(1003, 'gone'),
  ],
  suggestions: [
    suggestion(1, { name: 'Ken' }),
    suggestion(3, {}),
    suggestion(3, { name: 'Mika', source: 'voice', personId: 'mika' }),
    suggestion(3, { name: 'Ken' }),
    suggestion(4, { name: 'Ken', reason: 'Named by Aiko' }),
  ],
});

test('speakers have the names that the user or the back end settled', () => {
  expect([1, 2, 3, 1003].map(names.labelOf)).toEqual(['You', 'Aiko', 'Speaker 3', 'Once gone']);
  expect([1, 2, 3].map((speaker) => keyOf(names, speaker))).toEqual(['p:mika', 'p:aiko', 'n:3']);
  expect(namedPeople(names)).toEqual(['Aiko', 'Once gone']);
  expect(selfName(names)).toBe('Mika');
  expect([...names.guesses.values()].map(({ name, reason }) => `${name}: ${reason}`)).toEqual([
    'Mika: Sounds like your voice',
    'Ken: Named by Aiko',
  ]);
  expect([...names.guesses.values()].map(names.shows)).toEqual([false, true]);
});

test('a line belongs to the speaker that the user gave it, if there is such a speaker', () => {
  const speaker = (correction?: number, author = 'Speaker 2') => names.speakerOf({ author, correction });
  expect([speaker(), speaker(5), speaker(1003), speaker(1004), speaker(undefined, 'Mika')]).toEqual([
    2,
    5,
    1003,
    2,
    undefined,
  ]);
  expect(NONE.speakerOf({ author: 'Speaker 2', correction: 5 })).toBe(2);
});

test('texts name the speakers and lose the marks of their sources', () => {
  const text = '[You] asked [Speaker 2] and [Speaker 9]. @[session:a-1] Done @[file:b]';
  expect(names.text(text)).toBe('Mika asked Aiko and Speaker 9. Done');
  expect(NONE.text(text)).toBe(text);
});

test.each([
  ['You', undefined],
  ['Speaker 12', 'S12'],
  ['anna maria lind', 'AM'],
  ['  ', 'S'],
])('the badge of "%s" says %s', (label, initials) => {
  expect(speakerInitials(label)).toBe(initials);
});

test('whoever has no name of their own is called in the language of the window', () => {
  onTestFinished(() => chooseLanguage('en-US'));
  chooseLanguage('ja-JP');
  const authors = ['You', 'Them', 'Speaker 4', 'Mika', ''].map((author) => authorOf(names, { author }));
  expect(authors).toEqual(['自分', '相手', '話者 4', 'Mika', '話者']);
  expect(authors.map(speakerInitials)).toEqual([undefined, '相', 'S4', 'M', '話']);
  const unnamed = namesOf(
    { phase1: true, phase2: false, phase3: false, phase4: false },
    [person('me', 'You', true)],
    {
      identities: [identity(1, 'me')],
      suggestions: [],
    },
  );
  expect(unnamed.text('[You]、[Speaker 1]、[Speaker 2]')).toBe('自分、自分、話者 2');
});

test('a transcript is read whole, again when it changed meanwhile, and not for ever', async () => {
  const page = (revision: string, text: string, nextCursor?: string): TranscriptPage => ({
    revision,
    turns: [{ text }],
    nextCursor,
  });
  const read = (revisions: string[]) => {
    const next = [...revisions];
    const { api } = fakeBridge({
      'library.getTranscriptPage': () => page(next[0] ?? '', 'end'),
      'library.getSession': () => ({ transcript: page(next.shift() ?? '', 'begin', '200') }),
    });
    return allTurns(api, { session: { id: 'a', title: '' }, transcript: page('old', 'begin', '200') });
  };
  expect(await read(['new', 'new'])).toEqual([{ text: 'begin' }, { text: 'end' }]);
  await expect(read(['1', '2', '3', '4'])).rejects.toThrow('kept changing');
});
