import { describe, expect, test, vi } from 'vitest';
import type { AgentsComputer } from '../../../../main/agents/computer/agents-status.ts';
import type { AgentConversation } from '../../../../main/agents/threads/agent-conversation.ts';
import type { AgentTurn } from '../../../../main/conversation/events/agent-turn.ts';
import { editChoices, takeWords } from '../../../conversation/requests/questions/question-choice-store.ts';
import { streamedBetween } from '../../../conversation/streaming/streamed.ts';
import { anEdit, anOutput, aRequest, aTool, aTurn } from '../../../conversation/turn/turn.fixture.ts';
import { withKnownParts } from '../../../kit/data/unchanged-parts.ts';
import { limitOn } from '../../../kit/usage/limit-on.ts';
import { threadPlace } from './thread-place.ts';
import { answersTo, threadTurns } from './thread-turns.ts';

function aThread(
  turns: Partial<AgentTurn>[] = [],
  fields: Partial<AgentConversation> = {},
): AgentConversation {
  return {
    sessionId: 'thread',
    provider: 'claude',
    deviceId: 'mac',
    title: 'Tides',
    workspaceId: 'a',
    workspaceLabel: 'tides',
    unread: false,
    messages: turns.map((turn, place) => ({ kind: 'agent', id: `${place}`, turn: aTurn(turn) })),
    ...fields,
  };
}

describe('where a thread works', () => {
  const mac: AgentsComputer = { deviceId: 'mac', name: 'Mini', online: true };
  const workspaces = ['a', 'b'].map((id) => ({ id, label: id }));
  const status = { state: 'ready', thisMacId: 'mac', providers: {} } as const;

  test.each<[string, Partial<AgentConversation>, Partial<AgentsComputer>, object]>([
    ['one folder', {}, {}, { subtitle: 'Mini · tides', where: 'Claude · Mini · tides', movable: false }],
    ['several', {}, { workspaces }, { subtitle: 'Mini', movable: true }],
    ['being started', { starting: true }, { workspaces }, { waits: true, movable: false }],
    ['asleep', {}, { asleep: true }, { subtitle: 'Mini asleep · tides' }],
    [
      'a computer that is gone',
      { deviceId: 'gone' },
      {},
      { subtitle: 'Your computer offline · tides', where: 'Claude · Your computer · offline · tides' },
    ],
    ['an agent that was removed', { provider: 'acp:wren' }, {}, { name: 'Wren', removedHere: true }],
    ['one of another computer', { provider: 'acp:wren', deviceId: 'gone' }, {}, { removedHere: false }],
  ])('%s', (_, thread, device, place) => {
    expect(threadPlace(aThread([], thread), [{ ...mac, ...device }], status)).toMatchObject(place);
  });

  test('a model with an allowance of its own is bound by no other', () => {
    const models = [
      { id: 'large', label: '', isDefault: true as const, limitKey: 'large' },
      { id: 'free', label: '', limitKey: 'free' },
      { id: 'plain', label: '' },
    ];
    const limits = {
      limits: { claude: { resetsAt: 1 } },
      modelLimits: { claude: { large: { resetsAt: 2 } } },
    };
    const device = { ...mac, ...limits, models: { claude: models } };
    const resets = [undefined, 'free', 'plain'].map((model) => limitOn(device, 'claude', model)?.resetsAt);
    expect(resets).toEqual([2, undefined, 1]);
  });
});

test.each([
  [undefined, { steerable: true, working: true, answerable: false }],
  ['question', { steerable: true, working: false, answerable: true }],
  ['permission', { steerable: false, working: false, answerable: false }],
] as const)('a turn that runs and waits on %s', (kind, expected) => {
  const request = kind && aRequest({ kind });
  const { steerable, working, answerable } = threadTurns(aThread([{ status: 'running', request }]).messages);
  expect({ steerable, working: !!working, answerable: !!answerable }).toEqual(expected);
});

test('a request stays above the composer when a message queues behind its turn', () => {
  const request = aRequest({ kind: 'plan' });
  const { messages } = aThread([{ status: 'running', request }, { status: 'queued' }]);
  expect(threadTurns(messages)).toMatchObject({ asking: request, planRequest: request });
});

test('the words on the card of a closed question come back, unless it was answered with them', () => {
  const stored = new Map<string, string>();
  vi.stubGlobal('sessionStorage', {
    getItem: (key: string) => stored.get(key),
    setItem: (key: string, text: string) => stored.set(key, text),
    removeItem: (key: string) => stored.delete(key),
  });
  const decision = {
    requestId: 'one',
    kind: 'question',
    outcome: 'answered',
    answers: { q: ['The pier'] },
  } as const;
  const notice = { code: 'decision', text: '', decision } as const;
  const { messages } = aThread([{ items: [{ id: 'd', type: 'notice', status: 'completed', notice }] }]);
  const returned = ['one', 'two'].map((id) => {
    editChoices(id, ({ picked }) => ({ picked, other: { q: 'The pier ' } }));
    return takeWords(id, () => answersTo(messages, id));
  });
  expect([returned, stored.size]).toEqual([['', 'The pier'], 0]);
});

describe('only the running turn is drawn again', () => {
  const running = { status: 'running', items: [anEdit('a.ts', 1)] } satisfies Partial<AgentTurn>;
  const withItem = (item: AgentTurn['items'][number]) => ({ items: [...running.items, item] });

  test.each<[string, boolean, Partial<AgentTurn>, Partial<AgentConversation>?]>([
    ['words', true, { text: 'More' }, { revision: 2 }],
    ['a step', true, withItem(aTool('Read'))],
    ['an edit', true, withItem(anEdit('b.ts'))],
    ['a file', false, withItem(anOutput('out', 'a.md'))],
    ['a request', false, { request: aRequest() }],
    ['its end', false, { status: 'completed' }],
    ['words and a title', false, { text: 'More' }, { title: 'Other' }],
  ])('for %s: %s', (_, alone, news, fields) => {
    const before = aThread([{}, running]);
    const now = withKnownParts(before, aThread([{}, { ...running, ...news }], fields));
    expect(streamedBetween(before, now) !== undefined).toBe(alone);
  });

  test('but not when an earlier one changed with it', () => {
    const before = aThread([running, {}]);
    const now = withKnownParts(before, aThread([{ ...running, text: 'More' }, { undone: { files: 1 } }]));
    expect(streamedBetween(before, now)).toBeUndefined();
  });
});
