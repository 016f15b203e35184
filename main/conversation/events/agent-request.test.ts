/*
 * Checks how stored requests are read, which answers fit them and how decisions are read. Each
 * case lays a few fields over one minimal valid request, so the case shows just what differs.
 * Answers are tested against the parsed request, not the raw record, which means that parsing has
 * to succeed before fitting is checked.
 */
import { expect, test } from 'vitest';
import type { StoredRecord } from '../../base/values/stored-values.ts';
import { answerFits, decisionOf, parseRequest } from './agent-request.ts';

/**
 * An empty title and conversationId are accepted, while an empty id is not.
 */
const stored = { id: 'r', conversationId: '', kind: 'question', title: '', payloadHash: 'h' };

test.each<[string, StoredRecord, StoredRecord | undefined]>([
  ['one without a title reads', {}, { options: [] }],
  ['one without an id is none', { id: '' }, undefined],
  ['one of an unknown kind is none', { kind: 'approval' }, undefined],
  ['one without a hash is none', { payloadHash: undefined }, undefined],
  [
    'an option of an unknown kind goes',
    { options: [{ id: 'a', label: 'A', kind: 'allow' }] },
    { options: [] },
  ],
  [
    'a question needs a list to choose from, which may end up empty',
    { questions: [{ id: 'q1' }, { id: 'q2', options: [{}], multiSelect: 1 }] },
    { options: [], questions: [{ id: 'q2', header: '', question: '', multiSelect: false, options: [] }] },
  ],
])('of the requests, %s', (_, fields, expected) => {
  // The strict comparison also fails on a key that is present but undefined, so absent optional
  // fields must be left out altogether.
  expect(parseRequest({ ...stored, ...fields })).toStrictEqual(expected && { ...stored, ...expected });
});

const question = (id: string, multiSelect = false) => ({ id, multiSelect, options: [] });
/**
 * The ids are names that plain objects inherit, so an answer counts just when it is an own key.
 */
const asking = { ...stored, questions: [question('toString'), question('__proto__', true)] };
const answers = (...entries: [string, string[]][]) => ({ answers: Object.fromEntries(entries) });

type Given = { optionId: string } | ReturnType<typeof answers>;

// With no questions, empty answers don't fit, although a check over an empty list would pass. In
// the last row the count of two matches, but '__proto__' has no answer.
test.each<[boolean, StoredRecord, Given]>([
  [true, { options: [{ id: 'yes', label: '', kind: 'deny' }] }, { optionId: 'yes' }],
  [false, { options: [{ id: 'yes', label: '', kind: 'deny' }] }, { optionId: 'opt-9' }],
  [false, {}, answers()],
  [true, asking, answers(['toString', ['A']], ['__proto__', ['A', 'B']])],
  [false, asking, answers(['toString', ['A', 'B']], ['__proto__', ['A']])],
  [false, asking, answers(['toString', ['A']], ['__proto__', []])],
  [false, asking, answers(['toString', ['A']])],
  [false, asking, answers(['toString', ['A']], ['other', ['A']])],
])('whether an answer fits: %s, for %j and %j', (fits, fields, answer) => {
  const request = parseRequest({ ...stored, ...fields });
  const fitsFor = (payloadHash: string) => request && answerFits(request, { payloadHash, ...answer });
  // The same answer with another hash must fail, even where it fits otherwise.
  expect([fitsFor('h'), fitsFor('other')]).toEqual([fits, false]);
});

test('a decision needs an outcome and keeps the answers that read', () => {
  expect(decisionOf({ requestId: 'r', outcome: 'ok' })).toBeUndefined();
  const given = { q1: ['A', 2], q2: 'B' };
  // An unknown kind becomes 'permission' and an unknown grant is dropped. In the answers, 2 is
  // left out of q1, and q2 goes because it isn't a list. The empty requestId and note stay.
  expect(
    decisionOf({
      requestId: '',
      outcome: 'answered',
      kind: 'other',
      answers: given,
      grant: 'forever',
      note: '',
    }),
  ).toStrictEqual({
    requestId: '',
    outcome: 'answered',
    kind: 'permission',
    answers: { q1: ['A'] },
    note: '',
  });
});
