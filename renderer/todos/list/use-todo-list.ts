/** Which to-dos the list draws, in which order. Each step is worked out again only when what it is made of changed. */
import { useMemo, useState } from 'react';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { InboxSortMode } from '../../../main/library/settings/todo-settings.ts';
import type { LibraryTodo } from '../../../main/library/todos/todo.ts';
import { useSame } from '../../kit/data/use-same.ts';
import { useDoneShown, useDoneWindow, useGroupByAdded } from '../../kit/page/preferences.ts';
import { useToday } from '../../kit/page/use-today.ts';
import { hasTag, isSameTag, tagsOf } from '../../kit/tags/tags.ts';
import { doneWithin } from '../../kit/todos/done-window.ts';
import { onceForEach, onceForFields, withoutNewStamps } from '../model/changed-rows.ts';
import { askingThreads, createBlocks } from '../model/todo-blocks.ts';
import { createLayouts, groupDue, sameLayout } from '../model/todo-layout.ts';
import { createSorting, sameDue } from '../model/todo-sort.ts';
import type { TodoTree } from '../model/todo-tree.ts';
import { countOpen, type RowKeys, rowKeys, sameKeys } from './list-rows.ts';

interface TodoListSources {
  rows: readonly LibraryTodo[];
  sort: InboxSortMode;
  tree: TodoTree;
  conversations: readonly AgentConversationRow[];
  /** What stands at the head of the list instead. */
  elsewhere: ReadonlySet<string>;
  /** Whose steps are unfolded. */
  expanded: ReadonlySet<string>;
}

export type TodoList = ReturnType<typeof useTodoList>;

const NONE: readonly LibraryTodo[] = [];

export function useTodoList(sources: TodoListSources) {
  const { sort, tree, conversations, elsewhere, expanded } = sources;
  const rows = useSame(sources.rows, withoutNewStamps);
  const today = useToday();
  const [doneWindow] = useDoneWindow();
  const [doneShown, showDone] = useDoneShown();
  const [groupsByAdded, groupByAdded] = useGroupByAdded();
  const [chosenTag, chooseTag] = useState<string>();

  const [tagsIn] = useState(() => onceForFields(['tags'], tagsOf));
  const tags = useSame(useMemo(() => tagsIn(rows), [rows, tagsIn]));
  const tag = chosenTag === undefined ? undefined : tags.find((each) => isSameTag(each, chosenTag));

  const [sorted] = useState(createSorting);
  const layOut = useMemo(
    () => createLayouts(onceForEach((row) => doneWithin(row, doneWindow, today))),
    [doneWindow, today],
  );
  const { childrenOf, byId } = tree;
  const due = useSame<ReadonlyMap<string, string>>(
    useMemo(() => groupDue({ childrenOf, byId }), [childrenOf, byId]),
    sameDue,
  );
  const all = useMemo(
    () => sorted(tag === undefined ? rows : rows.filter((row) => hasTag(row, tag)), sort, due),
    [rows, tag, sort, due, sorted],
  );
  const layout = useSame(
    useMemo(() => layOut(tree, all), [layOut, tree, all]),
    sameLayout,
  );
  const count = useMemo(
    () => (tag === undefined ? undefined : countOpen(rows, layout.openTop, tree)),
    [tag, rows, layout, tree],
  );

  const isGrouped = groupsByAdded && sort !== 'custom';
  const asking = useSame(useMemo(() => [...askingThreads(conversations)], [conversations]));
  const drawn = useMemo(
    () => (elsewhere.size === 0 ? layout.openTop : layout.openTop.filter(({ id }) => !elsewhere.has(id))),
    [layout, elsewhere],
  );
  const inBlocks = useMemo(() => createBlocks({ asking: new Set(asking), today }), [asking, today]);
  const blocks = useMemo(
    () => (isGrouped ? inBlocks(drawn, due) : undefined),
    [isGrouped, drawn, due, inBlocks],
  );
  const open = useMemo(
    () => (blocks ? NONE.concat(...blocks.map(({ todos }) => todos)) : drawn),
    [blocks, drawn],
  );

  /** What can be unfolded under each row. */
  const steps = useMemo(() => {
    if (elsewhere.size === 0) return layout.kids;
    const left = [...layout.kids].map(
      ([id, kids]) => [id, kids.filter((kid) => !elsewhere.has(kid.id))] as const,
    );
    return new Map(left.filter(([, kids]) => kids.length > 0));
  }, [layout, elsewhere]);

  const [last] = useState<{ drawn: RowKeys }>(() => ({ drawn: { keys: [], order: [] } }));
  const { keys, order } = useMemo(() => {
    const stepsOf =
      expanded.size > 0 ? (id: string) => (expanded.has(id) && steps.get(id)) || NONE : undefined;
    last.drawn = sameKeys(last.drawn, rowKeys({ open, blocks, done: layout.doneTop, doneShown, stepsOf }));
    return last.drawn;
  }, [last, open, blocks, layout, doneShown, expanded, steps]);

  return {
    ...{ layout, due, open, blocks, steps, keys, order, all, today },
    count: count ?? { shown: layout.openTop.length, total: layout.openTop.length },
    ...{ tags, tag, chooseTag, isGrouped, groupByAdded, doneShown, showDone },
  };
}
