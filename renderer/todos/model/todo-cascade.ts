/** What takes its steps along: a to-do that is completed or deleted, and a to-do that finds a new place. */
import { useCallback, useMemo } from 'react';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { LibraryTodo } from '../../../main/library/todos/todo.ts';
import { useTodoRows } from '../../kit/data/library-lists.ts';
import { isOpenTodo } from '../../kit/todos/done-window.ts';
import { changedRows, keeps } from './changed-rows.ts';
import { type ChatOfTodo, useChatOfTodo } from './todo-chats.ts';
import {
  canHaveSubtasks,
  canMoveUnder,
  type GrowingTree,
  isInGroup,
  type TodoTree,
  todoGroups,
} from './todo-tree.ts';

const NONE: readonly LibraryTodo[] = [];

export interface TodoCascade {
  /** Of all to-dos, also of those that no list shows. */
  groups: TodoTree;
  /** The to-dos with the steps that go where they go. */
  cascade: (ids: readonly string[]) => string[];
  chatOf: ChatOfTodo;
}

export function useTodoCascade(conversations: readonly AgentConversationRow[]): TodoCascade {
  const groups = treeOf(useTodoRows().data ?? NONE);
  const chatOf = useChatOfTodo(conversations);
  const cascade = useCallback(
    (ids: readonly string[]) => withSubtasks(ids, groups.childrenOf, (todo) => chatOf(todo) !== undefined),
    [groups, chatOf],
  );
  return useMemo(() => ({ groups, cascade, chatOf }), [groups, cascade, chatOf]);
}

const BRANCHES = ['parentId', 'type'] as const;
let last: { rows: readonly LibraryTodo[]; tree: GrowingTree } | undefined;

/** The list and its detail look at the same rows: one tree does for both, and grows with them. */
export function treeOf(rows: readonly LibraryTodo[]): TodoTree {
  if (last?.rows === rows) return last.tree;
  const changed = last && changedRows(last.rows, rows);
  const isSameTree = changed && keeps(changed, BRANCHES);
  const tree = last && isSameTree ? withRows(last.tree, [...changed.values()]) : todoGroups(rows);
  last = { rows, tree };
  return tree;
}

/**
 * Another tree, whose maps are those of the last one: copying thousands of entries would take longer than all else. Only
 * the groups are a new map wherever a parent or a step has changed, so that what is worked out for them holds until then.
 */
function withRows({ parentOf, childrenOf, byId }: GrowingTree, rows: readonly LibraryTodo[]): GrowingTree {
  for (const row of rows) byId.set(row.id, row);
  const grouped = rows.filter((row) => isInGroup({ parentOf, childrenOf }, row));
  if (grouped.length === 0) return { parentOf, childrenOf, byId };
  const groups = new Map(childrenOf);
  for (const row of grouped) {
    const parent = parentOf.get(row.id) ?? '';
    const siblings = groups.get(parent)?.map((each) => (each.id === row.id ? row : each));
    if (siblings) groups.set(parent, siblings);
  }
  return { parentOf, childrenOf: groups, byId };
}

/** A step that somebody is busy with stays, so that no work is cut off. */
export function withSubtasks(
  ids: readonly string[],
  childrenOf: TodoTree['childrenOf'],
  isBusy: (todo: LibraryTodo) => boolean,
): string[] {
  const cascadesWithParent = (child: LibraryTodo) => child.state === 'open' && !isBusy(child);
  const all = ids.flatMap((id) => [
    id,
    ...(childrenOf.get(id) ?? []).filter(cascadesWithParent).map((child) => child.id),
  ]);
  return [...new Set(all)];
}

/** The to-do that a row can become a step of with one key: the one drawn before it at the top of its section. */
export function subtaskTarget(
  tree: TodoTree,
  sections: readonly (readonly LibraryTodo[])[],
  id: string,
): string | undefined {
  for (const rows of sections) {
    const place = rows.findIndex((row) => row.id === id);
    const [parent, row] = [rows[place - 1], rows[place]];
    if (parent && row) return canMoveUnder(row, parent, tree) ? parent.id : undefined;
  }
  return undefined;
}

/** The open to-dos among the candidates that could take all of the rows as their steps. */
export function moveUnderChoices(
  { byId, childrenOf }: TodoTree,
  rows: readonly LibraryTodo[],
  candidates: readonly LibraryTodo[],
): LibraryTodo[] {
  if (rows.some(({ id }) => childrenOf.has(id))) return [];
  const moving = new Set(rows.map(({ id }) => id));
  return candidates.filter(
    (parent) => isOpenTodo(parent) && !moving.has(parent.id) && canHaveSubtasks(parent, byId),
  );
}

export function sharedParent(tree: TodoTree, rows: readonly LibraryTodo[]): string | undefined {
  const [first, ...others] = rows.map(({ id }) => tree.parentOf.get(id));
  return others.every((parent) => parent === first) ? first : undefined;
}
