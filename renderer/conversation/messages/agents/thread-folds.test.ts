import { expect, test } from 'vitest';
import type { TranscriptTurn } from '../../../../main/library/transcript/transcript-turn.ts';
import { shape } from './thread-folds.ts';

const agent = (text: string, more = {}): TranscriptTurn => ({
  text,
  agentMessage: { messageId: text, conversationId: 'thread', kind: 'message', needsReply: false, ...more },
});
const answer: TranscriptTurn = { text: 'answer', replyTo: { messageId: 'a', author: 'codex' } };
const RUN = [agent('a'), answer, agent('b')];

const shaped = (rows: TranscriptTurn[], thread = {}, open: string[] = []) =>
  shape(
    rows,
    [{ sessionId: 'thread', provider: 'codex', running: false, ...thread }],
    () => 'codex',
    new Set(open),
  );

test.each<[string, Parameters<typeof shaped>, string]>([
  ['folds once its thread has ended', [RUN], '[3]'],
  ['shows all its rows under an open fold', [RUN, {}, ['a']], '[3] a answer b'],
  ['stays while the thread runs', [RUN, { running: true }], 'a answer b'],
  ['stays while it has a task', [RUN, { currentTaskId: 't' }], 'a answer b'],
  ['stays while it waits for its limit', [RUN, { paused: {} }], 'a answer b'],
  ['stays with Tovra', [RUN, { provider: 'tovra' }], 'a answer b'],
  ['stays when the thread is not listed', [RUN, { sessionId: 'other' }], 'a answer b'],
  ['stays while a reply is owed', [[agent('a'), agent('b', { needsReply: true })]], 'a b'],
  ['stops at the end of the work', [[...RUN, agent('end', { kind: 'end' }), agent('c')]], '[3] end c'],
  ['stops at the user', [[agent('a'), { ...answer, author: 'user' }, agent('b')]], 'a answer b'],
])('an exchange %s', (_name, given, drawn) => {
  expect(
    shaped(...given)
      .map(({ fold, text }) => (fold ? `[${fold.count}]` : text))
      .join(' '),
  ).toBe(drawn);
});

test('an answer to an agent that still works says so, as the same record each time', () => {
  const [, marked] = shaped(RUN, { running: true });
  expect(marked?.basis).toEqual({ agent: 'codex' });
  expect(shaped(RUN, { running: true })[1]).toBe(marked);
  expect(shaped(RUN, {}, ['a'])[2]).toBe(answer);
});
