/** The rows of the list as they are drawn: to-dos and the captions between them, each under a key of its own. */
import type { LibraryTodo } from '../../../main/library/todos/todo.ts';
import { isOpenTodo } from '../../kit/todos/done-window.ts';
import type { TodoBlock } from '../model/todo-blocks.ts';
import { parentIn, parentsAmong } from '../model/todo-layout.ts';
import type { TodoTree } from '../model/todo-tree.ts';

const CAPTION = 'cap:';
export const DONE_CAP = `${CAPTION}done`;

export function blockCap({ key }: Pick<TodoBlock, 'key'>): string {
  return `${CAPTION}block:${key}`;
}

export function isCaption(key: string): boolean {
  return key.startsWith(CAPTION);
}

interface ListSections {
  open: readonly LibraryTodo[];
  /** The same rows in blocks, where they are grouped. */
  blocks?: readonly TodoBlock[];
  done: readonly LibraryTodo[];
  doneShown: boolean;
  /** What is drawn under a row, where anything is. */
  stepsOf?: (id: string) => readonly LibraryTodo[];
}

export function rowKeys({ open, blocks, done, doneShown, stepsOf }: ListSections): string[] {
  const keys: string[] = [];
  function add(rows: readonly LibraryTodo[]) {
    for (const { id } of rows) {
      keys.push(id);
      if (stepsOf) for (const step of stepsOf(id)) keys.push(step.id);
    }
  }
  if (!blocks) add(open);
  for (const block of blocks ?? []) {
    keys.push(blockCap(block));
    add(block.todos);
  }
  if (done.length > 0) keys.push(DONE_CAP);
  if (doneShown) add(done);
  return keys;
}

/** The very same keys where nothing came, went or moved: thousands of rows hang on them. */
export function sameKeys(before: readonly string[], keys: readonly string[]): readonly string[] {
  return before.length === keys.length && before.every((key, place) => key === keys[place]) ? before : keys;
}

/** How many open to-dos there are, and how many of them a tag leaves. The steps of an open parent count as that one. */
export function countOpen(
  rows: readonly LibraryTodo[],
  openTop: readonly LibraryTodo[],
  tree: Pick<TodoTree, 'parentOf' | 'childrenOf'>,
): { shown: number; total: number } {
  const open = rows.filter(isOpenTodo);
  const openParents = parentsAmong(open, tree);
  const apart = new Set<string>();
  const isOwn = (row: LibraryTodo) => {
    const parent = parentIn(tree, row);
    if (parent === undefined || !openParents.has(parent)) return true;
    apart.add(parent);
    return false;
  };
  const total = open.filter(isOwn).length;
  apart.clear();
  return { total, shown: openTop.filter(isOwn).length + apart.size };
}
