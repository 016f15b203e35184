import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { SearchHit } from '../../main/library/records/search-hit.ts';
import type { LibraryTodo } from '../../main/library/todos/todo.ts';
import { later } from '../kit/page.fixture.ts';
import { buildTodoTree } from '../todos/model/todo-tree.ts';
import { searchResults } from './search-results.ts';
import { createSearch, QUIET_MS } from './search-state.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const hit = (id: string, createdAt = '2026-03-01'): SearchHit => ({
  id,
  kind: 'session',
  targetId: id,
  title: id,
  snippet: '',
  createdAt,
});

test('asks once typing pauses, and drops the answer to words that have changed', async () => {
  const answers = new Map([
    ['fer', later<SearchHit[]>()],
    ['ferry', later<SearchHit[]>()],
  ]);
  const ask = vi.fn((text: string) => answers.get(text)?.promise ?? Promise.reject(new Error()));
  const { state, type, close } = createSearch(ask);
  const pause = () => vi.advanceTimersByTimeAsync(QUIET_MS);

  type('f');
  type(' fer ');
  await pause();
  type('ferry');
  answers.get('fer')?.answer([hit('old')]);
  await pause();
  expect(state.get()).toEqual({ status: 'loading' });
  answers.get('ferry')?.answer([hit('new')]);
  await pause();
  expect(state.get()).toMatchObject({ status: 'done', text: 'ferry', hits: [{ id: 'new' }] });
  expect(ask.mock.calls).toEqual([['fer'], ['ferry']]);

  type('ferry t');
  expect(state.get().status).toBe('done');
  await pause();
  expect(state.get()).toEqual({ status: 'failed', message: 'Search failed.' });
  type('  ');
  expect(state.get()).toEqual({ status: 'idle' });
  type('ferry');
  close();
  await pause();
  expect(ask).toHaveBeenCalledTimes(3);
});

test('looks for one thing at a time, and next for the newest words', async () => {
  const answers: ReturnType<typeof later<SearchHit[]>>[] = [];
  const ask = vi.fn((_: string) => {
    const answer = later<SearchHit[]>();
    answers.push(answer);
    return answer.promise;
  });
  const { type } = createSearch(ask);
  for (const text of ['fer', 'ferr', 'ferry']) {
    type(text);
    await vi.advanceTimersByTimeAsync(QUIET_MS);
  }
  expect(ask.mock.calls).toEqual([['fer']]);
  answers[0]?.answer([]);
  await vi.advanceTimersByTimeAsync(0);
  expect(ask.mock.calls).toEqual([['fer'], ['ferry']]);
});

test('whoever speaks the words into the field isn’t shown that very dictation', async () => {
  const dictation = (id: string, title: string, createdAt: string): SearchHit => ({
    ...hit(id, createdAt),
    kind: 'dictation',
    title,
  });
  vi.setSystemTime('2026-03-02T10:00:00.000Z');
  const { state, type } = createSearch(async () => [
    dictation('spoken now', 'Ferry.', '2026-03-02T10:00:02.000Z'),
    dictation('spoken before', 'Ferry', '2026-03-02T09:00:00.000Z'),
    hit('ferry', '2026-03-02T10:00:02.000Z'),
  ]);
  type('ferry');
  await vi.advanceTimersByTimeAsync(QUIET_MS);
  expect(state.get()).toMatchObject({ hits: [{ id: 'spoken before' }, { id: 'ferry' }] });
});

test('to-dos are found by the words as they were typed, and the newest of everything come first', () => {
  const todo = (id: string, title: string, createdAt: string, parentId?: string): LibraryTodo => ({
    id,
    title,
    createdAt,
    parentId,
    state: 'open',
    executionQueued: false,
  });
  const todos = [
    todo('trip', 'Plan the trip', '2026-01-01'),
    todo('book', 'Book the Ferry tickets', '2026-03-02', 'trip'),
    todo('other', 'Tickets for the ferry', '2026-03-03'),
  ];
  const found = searchResults(
    'ferry tickets',
    [hit('a'), hit('b', '2026-03-04')],
    todos,
    buildTodoTree(todos),
  );
  expect(found.map(({ id, snippet }) => [id, snippet])).toEqual([
    ['b', ''],
    ['book', 'Part of Plan the trip'],
    ['a', ''],
  ]);
  const many = Array.from({ length: 30 }, (_, place) => hit(`${place}`));
  expect(searchResults('ferry', many, todos, buildTodoTree(todos))).toHaveLength(20);
});
