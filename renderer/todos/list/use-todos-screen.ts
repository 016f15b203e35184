/** All that the section knows and can do, put together from its parts. */
import { type KeyboardEvent, type MouseEvent, useEffect, useMemo, useRef, useState } from 'react';
import type { InboxSortMode } from '../../../main/library/settings/todo-settings.ts';
import type { LibraryTodo } from '../../../main/library/todos/todo.ts';
import { useApi } from '../../kit/api.tsx';
import type { CachedRead } from '../../kit/data/cached-read.ts';
import { SETTING_READS } from '../../kit/data/setting-reads.ts';
import { useSettingRead } from '../../kit/data/use-cached.ts';
import { meantElsewhere } from '../../kit/lists/list-keys.ts';
import { useListSelection } from '../../kit/lists/use-list-selection.ts';
import { useStableActions } from '../../kit/page/use-stable-actions.ts';
import { useNeedsYouList } from '../../kit/status/needs-you.ts';
import type { TodoChat } from '../../work/todo-chat/todo-chat.ts';
import { nudgeAt } from '../model/ordering/drop-target.ts';
import { type DropTarget, planDrop } from '../model/ordering/plan-drop.ts';
import { useTodoCascade } from '../model/todo-cascade.ts';
import { useListNotice } from '../writes/use-list-notice.ts';
import { useTodoEdits } from '../writes/use-todo-edits.ts';
import { useWriteMany } from '../writes/use-write-many.ts';
import { useCompleting } from './done/use-completing.ts';
import { useDraft } from './draft/use-draft.ts';
import { useCommands } from './edits/use-commands.ts';
import { useTodoOrder } from './order/use-todo-order.ts';
import { useCurrent } from './use-current.ts';
import { useGroupFolds } from './use-group-folds.ts';
import { useListKeys } from './use-list-keys.ts';
import { useReportView } from './use-report-view.ts';
import { useReveal } from './use-reveal.ts';
import { useTodoList } from './use-todo-list.ts';
import { askItem, type TodosViewProps } from './view-inputs.ts';

const NONE: readonly LibraryTodo[] = [];
const NOTHING: ReadonlySet<string> = new Set();
const SORT_CHANGES = ['settings', 'todos'] as const;

export type TodosScreen = ReturnType<typeof useTodosScreen>;

export function useTodosScreen(props: TodosViewProps) {
  const { shownTodos, selectedId, conversations, actions, chatOpen } = props;
  const { shown, todos } = shownTodos;
  const { library, todoSettings } = useApi();
  const section = useRef<HTMLElement>(null);
  const listRef = useRef<HTMLDivElement>(null);

  const board = useListNotice();
  const { run, say } = board;
  const sortRead = useSettingRead(SETTING_READS.todoSort, SORT_CHANGES);
  const isReady = shown !== undefined && sortRead.status !== 'loading';
  const order = useTodoOrder({
    rows: isReady ? shown : NONE,
    sort: sortRead.data ?? 'due',
    isReading: isReadAgain(todos) || isReadAgain(sortRead),
    readAgain() {
      todos.outdate();
      sortRead.outdate();
    },
    run,
  });

  const cascade = useTodoCascade(conversations);
  const { groups, chatOf } = cascade;
  const folds = useGroupFolds(groups);
  const strip = useStrip(props);
  const list = useTodoList({
    rows: order.list,
    sort: order.sort,
    tree: groups,
    conversations,
    elsewhere: strip.listed,
    expanded: folds.expanded,
  });
  const { layout } = list;

  const writeMany = useWriteMany(board);
  const completing = useCompleting({ ...cascade, run, writeMany });
  const edits = useTodoEdits({ run, say, writeMany });
  const commands = useCommands({
    ...{ actions, shownTodos, conversations, list, rows: order.list, sort: order.sort },
    ...{ cascade, completing, folds, edits },
  });

  const draft = useDraft({
    selectedId,
    tag: list.tag,
    showAll: () => list.chooseTag(undefined),
    onStart() {
      if (selection.many || selection.selecting) selection.clear();
      if (chatOpen) actions.onCloseChat();
    },
    onAdded: (id) => reveal.turnTo(id),
    run,
    say,
  });
  const isWriting = draft.draft !== undefined;
  // Its field goes once the to-do is added or dropped, and the next keys are for the rows.
  useEffect(() => {
    if (!isWriting) return;
    return () => {
      if (document.activeElement === document.body) listRef.current?.focus({ preventScroll: true });
    };
  }, [isWriting]);
  const selection = useListSelection({
    order: list.order,
    selectedId,
    onSelect: actions.onSelect,
    onDelete: commands.askDelete,
    reveal: (id) => reveal.revealNow.current?.(id),
    listRef,
    disabled: isWriting,
  });
  const { focusId, many } = selection;
  const reveal = useReveal({ list, selectedId, currentId: focusId, onSelect: actions.onSelect });
  const current = useCurrent(order.list, focusId, selectedId);
  const chosen = useMemo(
    () => (selection.multi ? selection.ids : []).flatMap((id) => groups.byId.get(id) ?? []),
    [selection.multi, selection.ids, groups],
  );
  useUnfoldPicked(selectedId, layout.under, folds.open);
  useReportView(isReady, list, order.sort);

  /** What the keys act on: all that is selected, or else the current row. */
  const rowsInHand = () => (many ? chosen : current ? [current] : []);
  /** The one row that a key may move. */
  const movable = isWriting || many ? undefined : current;

  function move(moving: readonly string[], target: DropTarget): boolean {
    const plan = planDrop(layout, moving, target, order.sort);
    if (plan) order.reorder(plan);
    return plan !== undefined;
  }

  useListKeys({
    section,
    isWriting,
    onComplete() {
      if (isWriting) draft.add();
      else completing.markDone(rowsInHand().map(({ id }) => id));
    },
    onNudge(step) {
      if (!movable || list.tag !== undefined || list.isGrouped) return false;
      const parent = layout.under.get(movable.id);
      if (movable.state === 'done' && (parent === undefined || groups.byId.get(parent)?.state === 'done'))
        return false;
      const target = nudgeAt(layout, movable.id, step);
      return target !== undefined && move([movable.id], target);
    },
    onNest: () => movable !== undefined && commands.makeSubtask(movable),
    onMoveOut: () => movable !== undefined && commands.moveOut(movable),
    onCopy() {
      const rows = rowsInHand();
      if (rows.length > 0) edits.copyTodos(rows);
    },
  });

  function fold(id: string) {
    if (!folds.isOpen(id)) return folds.open(id);
    if (focusId !== undefined && layout.under.get(focusId) === id) selection.pick([id]);
    folds.close(id);
  }

  /** Left and right lead between a row and its steps. Answers whether they did. */
  function pressFold({ key, target, currentTarget, ...held }: KeyboardEvent): boolean {
    const hasModifier = held.metaKey || held.ctrlKey || held.altKey || held.shiftKey;
    if (hasModifier || many || isWriting || focusId === undefined) return false;
    if ((key !== 'ArrowLeft' && key !== 'ArrowRight') || meantElsewhere(target, currentTarget)) return false;
    const parent = layout.under.get(focusId);
    if (key === 'ArrowLeft' && parent !== undefined) {
      selection.pick([parent]);
      reveal.revealNow.current?.(parent);
      return true;
    }
    if (!list.steps.has(focusId)) return false;
    if (folds.isOpen(focusId) !== (key === 'ArrowRight')) fold(focusId);
    return true;
  }

  const rowActions = useStableActions({
    click(event: MouseEvent, id: string) {
      if (draft.leave()) selection.click(event, id);
    },
    openMenu(event: MouseEvent, id: string) {
      event.preventDefault();
      if (!draft.leave()) return;
      commands.openMenu(selection.contextOf(id).flatMap((chosenId) => groups.byId.get(chosenId) ?? []));
    },
    tick(id: string, done: boolean) {
      // The circle that was clicked goes with its row, and the keys are still the list's.
      listRef.current?.focus({ preventScroll: true });
      completing.tick(id, done);
    },
    step(event: MouseEvent, todo: LibraryTodo, { sessionId, provider }: TodoChat) {
      if (!draft.leave()) return;
      selection.click(event, todo.id);
      if (sessionId) actions.onOpenChat({ sessionId, provider }, askItem(todo));
    },
    fold,
  });

  return {
    ...{ section, listRef, board, isReady, order, cascade, chatOf, folds, strip, list, completing, edits },
    ...{ commands, draft, selection, reveal, current, chosen, rowActions, move },

    onRowsKey(event: KeyboardEvent) {
      if (pressFold(event)) event.preventDefault();
      else selection.onKeyDown(event);
    },

    async setSort(sort: InboxSortMode) {
      sortRead.set(sort);
      if (!(await run(() => todoSettings.setSort(sort)))) sortRead.set(order.sort);
    },

    /** From its parent, a step or the list of what waits. */
    openTodo(id: string) {
      if (!draft.leave()) return;
      const parent = groups.parentOf.get(id);
      if (parent !== undefined) folds.open(parent);
      actions.onSelect(id);
    },

    async addSubtask(parentId: string, title: string) {
      folds.open(parentId);
      await run(() => library.createTodo(title, { parentId }));
    },
  };
}

/** A newer answer is on its way, and nothing says yet that it won't come. */
function isReadAgain<Value>(read: CachedRead<Value>): boolean {
  return read.status === 'ready' && read.stale && read.message === undefined;
}

/** The list of what waits for the user. While it's open, its to-dos are left out below. */
function useStrip({ showNeedsYou, actions }: Pick<TodosViewProps, 'showNeedsYou' | 'actions'>) {
  const items = useNeedsYouList();
  const [expanded, setExpanded] = useState(false);
  useEffect(() => {
    if (!showNeedsYou) return;
    setExpanded(true);
    actions.onNeedsYouShown();
  }, [showNeedsYou, actions]);
  const listed = useMemo(
    () => (expanded ? new Set(items.flatMap((item) => (item.kind === 'todo' ? item.todoId : []))) : NOTHING),
    [expanded, items],
  );
  return { items, expanded, setExpanded, listed };
}

/** The page may be at a step that is folded away: it's shown once, and may be folded away again. */
function useUnfoldPicked(
  selectedId: string | undefined,
  under: ReadonlyMap<string, string>,
  open: (id: string) => void,
) {
  const unfolded = useRef<string>(undefined);
  useEffect(() => {
    if (unfolded.current !== selectedId) unfolded.current = undefined;
    const parent = selectedId === undefined ? undefined : under.get(selectedId);
    if (parent === undefined || unfolded.current === selectedId) return;
    unfolded.current = selectedId;
    open(parent);
  }, [selectedId, under, open]);
}
