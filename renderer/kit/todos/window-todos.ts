/**
 * A window reads its to-dos once, and holds them outside its components. There are thousands, and any of them may
 * change at any time: only who shows that one is drawn again.
 */
import { useLayoutEffect, useMemo, useSyncExternalStore } from 'react';
import type { LibraryTodo } from '../../../main/library/todos/todo.ts';
import { useTodoRows } from '../data/library-lists.ts';
import { createStore } from '../data/store.ts';
import { withKnownParts } from '../data/unchanged-parts.ts';

const NONE: readonly LibraryTodo[] = [];

const held = createStore(NONE);
/** Where each to-do was last found. Most changes move none, and a map of thousands takes long to make. */
const places = new Map<string, number>();

/** Stands once in a window, for as long as somebody is signed in. */
export function WindowTodos() {
  const todos = useTodoRows().data ?? NONE;
  useLayoutEffect(() => held.set(todos), [todos]);
  useLayoutEffect(
    () => () => {
      held.set(NONE);
      places.clear();
    },
    [],
  );
  return null;
}

export function todoNow(id: string): LibraryTodo | undefined {
  const todos = held.get();
  const last = todos[places.get(id) ?? -1];
  if (last?.id === id) return last;
  const place = todos.findIndex((todo) => todo.id === id);
  places.set(id, place);
  return todos[place];
}

export function useTodo(id: string | undefined): LibraryTodo | undefined {
  return useFromTodos(useMemo(() => () => (id === undefined ? undefined : todoNow(id)), [id]));
}

/** Those of the to-dos that exist. */
export function useTodos(ids: readonly string[]): LibraryTodo[] {
  const named = JSON.stringify(ids);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the same ids come in a new list at every drawing
  return useFromTodos(useMemo(() => () => ids.flatMap((id) => todoNow(id) ?? []), [named]));
}

/** Those that `matter`, each as `partOf` tells it. At a change only the to-dos that differ are looked at. */
export function useTodosWhere<Part>(
  matters: (todo: LibraryTodo) => boolean,
  partOf: (todo: LibraryTodo) => Part,
): Part[] {
  const pick = useMemo(() => {
    let before = NONE;
    let picked: Part[] = [];
    const parts: (Part | undefined)[] = [];
    return (todos: readonly LibraryTodo[]) => {
      let isNew = todos.length < parts.length;
      parts.length = todos.length;
      todos.forEach((todo, place) => {
        if (todo === before[place]) return;
        const part = matters(todo) ? partOf(todo) : undefined;
        isNew ||= part !== undefined || parts[place] !== undefined;
        parts[place] = part;
      });
      before = todos;
      if (isNew) picked = parts.filter((each) => each !== undefined);
      return picked;
    };
  }, [matters, partOf]);
  return useFromTodos(pick);
}

/** Draws its caller again only when `pick` says something else. */
function useFromTodos<Picked>(pick: (todos: readonly LibraryTodo[]) => Picked): Picked {
  const read = useMemo(() => {
    let last: { of: readonly LibraryTodo[]; picked: Picked } | undefined;
    return () => {
      const todos = held.get();
      if (last?.of !== todos) last = { of: todos, picked: withKnownParts(last?.picked, pick(todos)) };
      return last.picked;
    };
  }, [pick]);
  return useSyncExternalStore(held.subscribe, read);
}
