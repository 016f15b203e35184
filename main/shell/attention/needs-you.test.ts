import { expect, test, vi } from 'vitest';
import type { CoreStatus } from '../../agents/daemon/core-status.ts';
import type { PlanRecord } from '../../agents/messages/plan-record.ts';
import type { AgentRequest } from '../../conversation/events/agent-request.ts';
import type { AgentConversationRow } from '../../conversation/threads/conversation-row.ts';
import type { Person } from '../../library/people/person.ts';
import { collectionOf, type TodoCollection } from '../../library/settings/todo-settings.ts';
import type { LibraryTodo } from '../../library/todos/todo.ts';
import { createNeedsYou } from './needs-you.ts';

const thread = (sessionId: string, more: Partial<AgentConversationRow> = {}): AgentConversationRow => ({
  sessionId,
  provider: 'claude',
  title: sessionId,
  running: true,
  needsYou: 0,
  stopUnconfirmed: false,
  ...more,
});
const request = (conversationId: string, taskId?: string): AgentRequest => ({
  id: conversationId,
  conversationId,
  taskId,
  kind: 'permission',
  title: '',
  payloadHash: '',
  options: [],
});
const plan = (id: string, createdAt: string, status = 'proposed'): PlanRecord => ({
  id,
  sessionId: `chat of ${id}`,
  status,
  createdAt,
  steps: [],
});
const todo = (id: string, more: Partial<LibraryTodo> = {}): LibraryTodo => ({
  id,
  title: id,
  state: 'waiting',
  executionQueued: false,
  ...more,
});

function account() {
  const status: Pick<CoreStatus, 'conversations' | 'localRequests'> = {
    conversations: [],
    localRequests: [],
  };
  const plans: PlanRecord[] = [];
  const state = { signedIn: true, todos: [] as LibraryTodo[] };
  const reads = {
    todos: vi.fn(async (): Promise<LibraryTodo[]> => state.todos),
    collection: vi.fn(async (): Promise<TodoCollection> => collectionOf({})),
    persons: vi.fn(async (): Promise<Person[] | undefined> => undefined),
  };
  const told = { onChange: vi.fn(), onList: vi.fn(), refreshTray: vi.fn() };
  const needsYou = createNeedsYou({
    signedIn: () => state.signedIn,
    status: () => status,
    plans: () => plans,
    ...reads,
    ...told,
  });
  const ids = () =>
    needsYou.items().map((item) => {
      if (item.kind === 'plan') return item.planId;
      return item.kind === 'todo' ? item.todoId : item.sessionId;
    });
  return { ...needsYou, status, plans, state, reads, told, ids };
}

test('plans come first, then conversations, then to-dos, and each thing once', async () => {
  const { refreshTodos, status, plans, state, ids, items, count } = account();
  plans.push(
    plan('late', '2026-10-05T10:00:00Z'),
    plan('early', '2026-10-05T09:00:00Z'),
    plan('runs', '', 'running'),
  );
  status.conversations = [
    thread('works'),
    thread('asks', { needsYou: 1, todoId: 'asked for' }),
    thread('asks before its task'),
    thread('companion', { provider: 'tovra' }),
  ];
  status.localRequests = [
    { request: request('asks before its task') },
    { request: request('companion') },
    { request: request('works', 'task') },
  ];
  const unknown = { state: 'open', lastOutcome: 'unknown' };
  state.todos = [
    todo('waits'),
    todo('asked for'),
    todo('run by the one that asks', { ...unknown, executionSessionId: 'asks' }),
    todo('planned', { executionSessionId: 'chat of late' }),
    todo('planned and unverified', { ...unknown, executionSessionId: 'chat of late' }),
    todo('waits for a computer', { waitReason: 'computer' }),
    todo('seen', { ...unknown, unverifiedSeen: true }),
    todo('found by an automation', { extractedBy: 'automation' }),
  ];
  await refreshTodos();
  expect(ids()).toEqual(['early', 'late', 'asks', 'asks before its task', 'waits', 'planned and unverified']);
  expect(items().at(-1)).toEqual({ kind: 'todo', todoId: 'planned and unverified', reason: 'unverified' });
  state.signedIn = false;
  expect([count(), ids()]).toEqual([0, []]);
});

test('a to-do from notes counts by the settings of its own time', async () => {
  const { refreshSettings, state, reads, ids } = account();
  const others = { evidence: { basis: 'named' as const, doerName: 'Jonas' } };
  state.todos = [
    todo('mine', { extractedBy: 'summary', createdAt: '2026-10-05T10:00:00Z' }),
    todo('before', { extractedBy: 'summary', createdAt: '2026-10-01T10:00:00Z' }),
    todo('of Jonas', { extractedBy: 'reextract', ownerInfo: others }),
  ];
  reads.collection.mockImplementation(async () =>
    collectionOf({
      inboxCollectionHistory: [
        { key: 'enabled', was: false, until: '2026-10-02T00:00:00Z' },
        { key: 'enabled', was: 'no', until: '2026-10-09T00:00:00Z' },
        { key: 'other', was: false, until: '2026-10-09T00:00:00Z' },
      ],
    }),
  );
  await refreshSettings();
  expect(ids()).toEqual(['mine', 'of Jonas']);
  reads.persons.mockRejectedValue(new Error('offline'));
  await refreshSettings();
  expect(ids()).toEqual(['mine']);
});

test('refreshes never overlap, and what fails counts as nothing', async () => {
  const { refreshTodos, refreshSettings, state, reads, told, ids } = account();
  state.todos = [todo('a')];
  const refreshing = [refreshTodos(), refreshTodos(), refreshSettings()];
  expect(new Set(refreshing).size).toBe(1);
  await refreshing[0];
  expect([reads.todos, reads.collection, told.refreshTray].map(({ mock }) => mock.calls.length)).toEqual([
    2, 2, 1,
  ]);
  await refreshTodos();
  expect(reads.collection).toHaveBeenCalledTimes(2);
  expect(ids()).toEqual(['a']);
  reads.todos.mockRejectedValue(new Error('offline'));
  await refreshTodos();
  expect(ids()).toEqual([]);
});

test('the next account gets no to-do of the last, also while a read for that is still under way', async () => {
  const { refreshTodos, refreshSettings, state, reads, told, ids } = account();
  state.todos = [todo('hers')];
  await refreshTodos();
  let answer = (_collection: TodoCollection) => {};
  reads.collection.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  const reading = refreshSettings();
  state.signedIn = false;
  void refreshSettings();
  Object.assign(state, { signedIn: true, todos: [] });
  void refreshSettings();
  expect(ids()).toEqual([]);
  told.onList.mockClear();
  answer(collectionOf({}));
  await reading;
  expect(told.onList.mock.calls).toEqual([[[]]]);
});

test('the windows hear of another list, the badge only of another number', () => {
  const { check, status, told } = account();
  check();
  status.conversations = [thread('a', { needsYou: 1 })];
  check();
  status.conversations = [thread('b', { needsYou: 1 })];
  check();
  check();
  expect(told.onChange.mock.calls).toEqual([[0], [1]]);
  expect(told.onList.mock.calls.map(([list]) => list.length)).toEqual([0, 1, 1]);
});

test('a listener that fails once does not end the reading of to-dos', async () => {
  const { refreshTodos, state, told, ids } = account();
  told.onList.mockImplementationOnce(() => {
    throw new Error('The window is gone.');
  });
  await expect(refreshTodos()).rejects.toThrow('The window is gone.');
  state.todos = [todo('waits')];
  await refreshTodos();
  expect(ids()).toEqual(['waits']);
});
