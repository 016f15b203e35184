import { afterEach, describe, expect, test } from 'vitest';
import type { AgentRequest } from '../../../main/conversation/events/agent-request.ts';
import type { CarriedItem } from '../draft/carried-item.ts';
import { device, library, QUOTE, todo } from '../draft/draft.fixture.ts';
import { pillMark } from '../draft/pill-marks.ts';
import { askText } from './ask-text.ts';
import { composedFiles } from './composed-files.ts';
import { type AddressedDraft, chatComposition, compositionFor } from './composition-for.ts';
import { draftIdentity } from './draft-identity.ts';
import { type PlannedDraft, planSend, type SendState } from './plan-send.ts';
import { quotedWords, startMessage } from './quoted-words.ts';
import { attemptFor, forgetAttempts, recipientAttempt } from './send-attempts.ts';

afterEach(forgetAttempts);

const [T, U, F, D] = [pillMark('t'), pillMark('u'), pillMark('f'), pillMark('d')];
const [A, B] = [pillMark('mention:a'), pillMark('mention:b')];
const folder: CarriedItem = { id: 'd', kind: 'mention', path: 'my docs', name: 'my docs' };
const to = (a: string, b = a) => [
  { id: 'mention:a', sessionId: a },
  { id: 'mention:b', sessionId: b },
];

test.each<[string, Partial<AddressedDraft>, string[]]>([
  [
    'an item stands where its pill does',
    { draft: `Look at${T}now`, items: [todo('t')] },
    ['Look at ', '[t-id]', ' now'],
  ],
  ['pills side by side', { draft: T + U, items: [todo('t'), todo('u')] }, ['[t-id]', ' ', '[u-id]']],
  ['a file leaves a space', { draft: `a ${F} b`, items: [device('f')] }, ['a b']],
  ['a folder is named in the words', { draft: `in${D}`, items: [folder] }, ['in @"my docs"']],
  ['items without pills come last', { draft: 'a', items: [todo('t'), folder] }, ['a @"my docs"', '[t-id]']],
  ['one session is mentioned once', { draft: `${A} x ${B} y`, mentions: to('S', 's') }, ['@S', ' x y']],
  ['a conversation never mentions itself', { draft: `${A} x`, mentions: to('HERE') }, ['x']],
  ['mentions without pills come first', { draft: `x ${B}`, mentions: to('s', 'r') }, ['@s', 'x ', '@r']],
  ['without a draft', { words: 'x', mention: 's', items: [todo('t'), todo('t')] }, ['@s', 'x', '[t-id]']],
  [
    'a pasted look-alike is no pill',
    { draft: `\uF8F00\uF8F0${T}`, items: [todo('t')] },
    ['\uF8F00\uF8F0 ', '[t-id]'],
  ],
])('composing: %s', (_, draft, parts) => {
  const composed = compositionFor({ words: '', from: 'here', ...draft }).parts.map((part) => {
    if (part.kind === 'text') return part.text;
    return part.kind === 'mention' ? `@${part.sessionId}` : `[${part.id}]`;
  });
  expect(composed).toEqual(parts);
});

test('a chat message is composed only for a to-do, and else names its items in the words', () => {
  expect(chatComposition({ words: 'x', items: [library('f')] })).toBeUndefined();
  expect(
    chatComposition({ words: '', items: [library('f'), todo('t'), library('f')], quote: QUOTE }),
  ).toEqual({
    v: 1,
    parts: [
      { kind: 'context', type: 'todo', id: 't-id' },
      { kind: 'context', type: 'file', id: 'f-id' },
    ],
    quotes: [{ sessionId: 'there', messageId: 'm1' }],
  });
  const automation = { kind: 'automation', id: 'a', title: '' } as const;
  expect(askText(`do${T}now`, [todo('t'), library('f')], [automation])).toBe(
    '@[file:f-id] @[automation:a] do @[todo:t-id] now',
  );
});

test('a draft is the same whatever the case of its ids, and another with other files or another order of mentions', () => {
  const drafts = [
    { items: [todo('t')] },
    { items: [todo('T')] },
    { items: [device('a')] },
    { items: [{ ...device('b'), name: 'a' }] },
    { draft: `${A}${B}x` },
    { draft: `${B}${A}x` },
  ];
  const identities = drafts.map((draft) => draftIdentity({ words: 'x', from: 'here', ...draft }));
  expect(identities.map((identity) => identities.indexOf(identity))).toEqual([0, 0, 2, 3, 4, 5]);
});

test('a quote is pointed at within its conversation, and written out elsewhere', () => {
  const replyTo = { messageId: 'm1' };
  const block = expect.stringMatching(/^> Claude.*:\n> Done\.$/);
  expect(quotedWords('Why?', QUOTE, { to: 'there' })).toEqual({ message: 'Why?', replyTo });
  expect(quotedWords('Why?', QUOTE, { to: 'other' })).toEqual({
    message: expect.stringMatching(/> Done\.\n\nWhy\?$/),
  });
  expect(quotedWords(' \0', QUOTE, { to: 'there' })).toEqual({ message: block, replyTo });
  expect(startMessage('', undefined, [device('a'), library('b')], 'here', 'Codex')).toEqual({
    words: '@Codex [a][b]',
  });
  expect(startMessage('', QUOTE, [todo('t')])).toEqual({ words: '', replyTo: 'm1' });
});

test('an attachment that is too little known is a chip', () => {
  const file = { id: 'a', name: 'a.png', mime: 'image/png', bytes: 1 };
  const type = 'attachment' as const;
  const items = [
    { type, id: 'a' },
    { type, id: 'b', title: 'b', mime: 'x/y', bytes: 0 },
    { type, id: 'c', title: 'c' },
  ];
  expect(composedFiles({ items }, [file])).toEqual({
    cards: [file, { id: 'b', name: 'b', mime: 'x/y', bytes: 0 }],
    chips: [{ id: 'c', title: 'c' }],
  });
});

test('a retry to fewer recipients keeps its ids; one more recipient gets new ones', () => {
  const idsOf = (recipient: string, keys: string[]) => {
    const ids = recipientAttempt(attemptFor('k', undefined, 'same', keys), recipient, 'words');
    return [ids.requestId, ids.messageId, ids.thread()];
  };
  const [a, b] = [idsOf('a', ['a', 'b']), idsOf('b', ['a', 'b'])];
  expect(a.map((id, at) => id === b[at])).toEqual([false, true, false]);
  expect(idsOf('b', ['b'])).toEqual(b);
  expect(idsOf('b', ['b', 'd']).filter((id) => b.includes(id))).toEqual([]);
});

describe('what Send does', () => {
  const asked = { id: 'r', conversationId: 'c', title: '', payloadHash: 'h' };
  const plan: AgentRequest = { ...asked, kind: 'plan', options: [{ id: 'no', label: '', kind: 'deny' }] };
  const questions = (...ids: string[]): AgentRequest => ({
    ...asked,
    kind: 'question',
    options: [],
    questions: ids.map((id) => ({ id, header: '', question: '', multiSelect: false, options: [] })),
  });
  const codex = { kind: 'new', provider: 'codex', name: 'Codex' } as const;

  test.each<[Partial<PlannedDraft>, SendState, object]>([
    [{ words: ' \0\n' }, { ask: true }, { kind: 'empty' }],
    [{}, { modify: plan, open: questions('q') }, { kind: 'answer', answer: { optionId: 'no', text: 'x' } }],
    [{}, { open: questions('q') }, { kind: 'answer', answer: { payloadHash: 'h', answers: { q: ['x'] } } }],
    [{}, { open: questions('q', 'r'), steer: true }, { kind: 'send', interject: true }],
    [{ words: 'x'.repeat(4001) }, { open: questions('q'), steer: true }, { kind: 'send', interject: true }],
    [{}, { ask: true }, { kind: 'ask', words: 'x' }],
    [{ quote: QUOTE }, { modify: plan }, { kind: 'send', quote: QUOTE }],
    [{ words: '', recipients: [codex] }, {}, { kind: 'send', to: codex }],
  ])('%#', (draft, state, planned) => {
    expect(planSend({ words: 'x', items: [], ...draft }, state)).toMatchObject(planned);
  });
});
