import { expect, test } from 'vitest';
import type { ConversationProvider } from '../../../main/conversation/threads/agent-providers.ts';
import { fakeBridge, later } from '../../kit/page.fixture.ts';
import { createTurnUndo } from './turn-undo.ts';

const preview = (scope: string, restore = 2) => ({ scope, tasks: [{ taskId: 'task', restore, skip: 0 }] });

/** The answers are given in the order in which they are asked for. */
function undoWith(provider: ConversationProvider, ...answers: unknown[]) {
  const next = () => {
    const answer = answers.shift();
    if (answer instanceof Error) throw answer;
    return answer;
  };
  const { api, callsOf } = fakeBridge({ 'agents.previewUndo': next, 'agents.undo': next });
  const undo = createTurnUndo(api.agents, { sessionId: 'thread', taskId: 'task', provider });
  return { ...undo, scopes: () => callsOf('agents.undo').map((args) => args[2]) };
}

const UPDATE = { busy: false, message: expect.stringContaining('Update Noriva') };

test.each([
  ['Claude is undone without a preview, and without a scope', 'claude', [null], [undefined], { busy: false }],
  ['another agent is not', 'acp:other', [null], [], UPDATE],
  [
    'nor is Claude once the changes have moved',
    'claude',
    [preview('a'), 'scope_changed', null],
    ['a'],
    UPDATE,
  ],
  ['with nothing to restore the sheet only closes', 'claude', [preview('a', 0)], [], { busy: false }],
  [
    'a preview that fails opens no sheet',
    'claude',
    [new Error('Quarro API 500')],
    [],
    { busy: false, message: "Couldn't preview the changes." },
  ],
] as const)('%s', async (_, provider, answers, scopes, standing) => {
  const undo = undoWith(provider, ...answers);
  await undo.ask();
  await undo.confirm();
  expect(undo.scopes()).toEqual(scopes);
  expect(undo.standing.get()).toEqual(standing);
});

test('turning down the preview of changes that moved leaves nothing behind', async () => {
  const undo = undoWith('claude', preview('a'), 'scope_changed', preview('b', 3));
  await undo.ask();
  await undo.confirm();
  undo.cancel();
  expect(undo.standing.get()).toEqual({ busy: false });
});

test('changes that moved are shown again before they are undone', async () => {
  const undo = undoWith('claude', preview('a'), 'scope_changed', preview('b', 3));
  await undo.ask();
  await undo.confirm();
  expect(undo.standing.get()).toMatchObject({
    sheet: { preview: { scope: 'b' } },
    message: expect.stringContaining('have moved'),
  });
  await undo.confirm();
  expect(undo.scopes()).toEqual(['a', 'b']);
});

test('an undo under way is neither left nor repeated, and its failure outlasts the sheet', async () => {
  const answer = later();
  const undo = undoWith('claude', preview('a'), answer.promise);
  await undo.ask();
  const confirmed = undo.confirm();
  undo.cancel();
  await undo.confirm();
  answer.fail(new Error('Claude is working.'));
  await confirmed;
  expect(undo.scopes()).toEqual(['a']);
  expect(undo.standing.get().sheet).toBeDefined();
  undo.cancel();
  expect(undo.standing.get()).toEqual({ busy: false, message: 'Claude is working.' });
});
