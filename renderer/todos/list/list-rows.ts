/** The rows of the list as they are drawn: to-dos and the captions between them, each under a key of its own. */
import type { LibraryTodo } from '../../../main/library/todos/todo.ts';
import { isOpenTodo } from '../../kit/todos/done-window.ts';
import type { TodoBlock } from '../model/todo-blocks.ts';
import { parentIn, parentsAmong } from '../model/todo-layout.ts';
import type { TodoTree } from '../model/todo-tree.ts';

export const DONE_CAP = 'cap:done';

interface ListSections {
  open: readonly LibraryTodo[];
  /** The same rows in blocks, where they are grouped. */
  blocks?: readonly TodoBlock[];
  done: readonly LibraryTodo[];
  doneShown: boolean;
  /** What is drawn under a row, where anything is. */
  stepsOf?: (id: string) => readonly LibraryTodo[];
}

/** All rows that are drawn, and those among them that are to-dos. */
export interface RowKeys {
  keys: readonly string[];
  order: readonly string[];
}

export function rowKeys({ open, blocks, done, doneShown, stepsOf }: ListSections): RowKeys {
  const idsOf = (rows: readonly LibraryTodo[]) =>
    stepsOf ? rows.flatMap((row) => [row.id, ...stepsOf(row.id).map(idOf)]) : rows.map(idOf);
  const sections: Section[] = blocks
    ? blocks.map(({ key, todos }) => ({ caption: [key], ids: idsOf(todos) }))
    : [{ caption: [], ids: idsOf(open) }];
  if (done.length > 0) sections.push({ caption: [DONE_CAP], ids: doneShown ? idsOf(done) : [] });
  return {
    keys: NONE.concat(...sections.flatMap(({ caption, ids }) => [caption, ids])),
    order: NONE.concat(...sections.map(({ ids }) => ids)),
  };
}

interface Section {
  caption: string[];
  ids: string[];
}

/** To join lists of thousands to it: `flatMap` takes ten times as long. */
const NONE: string[] = [];

const idOf = ({ id }: LibraryTodo) => id;

/** The very same keys where nothing came, went or moved: thousands of rows hang on them. */
export function sameKeys(before: RowKeys, now: RowKeys): RowKeys {
  const { keys } = now;
  const isSame = before.keys.length === keys.length && before.keys.every((key, place) => key === keys[place]);
  return isSame ? before : now;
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
