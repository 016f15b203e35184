import { useMemo } from 'react';
import type { Person } from '../../../main/library/people/person.ts';
import { DEFAULT_COLLECTION, shownInTodo } from '../../../main/library/todos/shown-todos.ts';
import type { LibraryTodo, TodoState } from '../../../main/library/todos/todo.ts';
import type { CachedRead } from '../data/cached-read.ts';
import { useTodoRows } from '../data/library-lists.ts';
import { SETTING_READS, type SettingRead } from '../data/setting-reads.ts';
import { useSettingRead } from '../data/use-cached.ts';
import { type ContextLayer, contextLayerOf } from '../status/context-layer.ts';
import { CLOSED, useExperimentsAnswer } from '../status/experiments.ts';
import { OPEN_STATES } from './done-window.ts';

export const LISTED_STATES: TodoState[] = [...OPEN_STATES, 'done'];

/** The same list every time, so that nothing is drawn anew for it. */
const NOBODY: Person[] = [];
const NO_PEOPLE: SettingRead<Person[]> = { key: 'no-people', load: async () => NOBODY };

export interface ShownTodos {
  todos: CachedRead<LibraryTodo[]>;
  layer: ContextLayer;
  persons: Person[];
  /** Absent until all that decides it is known: a list that shrinks while it is read would be worse than none. */
  shown?: LibraryTodo[];
}

/** The to-dos that the user wants to see. */
export function useShownTodos(): ShownTodos {
  const todos = useTodoRows();
  const experiments = useExperimentsAnswer();
  const { flags } = experiments ?? CLOSED;
  const layer = useMemo(() => contextLayerOf(flags), [flags]);
  const { phase1 } = layer;
  const known = useSettingRead(phase1 ? SETTING_READS.people : NO_PEOPLE, ['people']);
  const collection = useSettingRead(SETTING_READS.todoCollection);

  const isSettled =
    todos.status === 'ready' &&
    collection.status !== 'loading' &&
    experiments !== undefined &&
    known.status !== 'loading';
  const rows = todos.data;
  const switches = collection.data ?? DEFAULT_COLLECTION;
  const persons = known.data ?? NOBODY;

  const shown = useMemo(
    () =>
      isSettled
        ? rows?.filter((todo) => shownInTodo(todo, switches, phase1 ? persons : undefined))
        : undefined,
    [isSettled, rows, switches, persons, phase1],
  );
  return { todos, layer, persons, shown };
}
