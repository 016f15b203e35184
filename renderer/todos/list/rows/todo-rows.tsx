/*
 * Turns the flat list of keys into the rows of a grid, drawing the slice that `useVirtualRows`
 * gives between two empty boxes that stand in for the rest. A key can mean a block caption, the
 * cap of the done section or a to-do, and `drawRow` finds out which. `useRowDrag` is called first
 * because the dragged row's id is passed on to the virtual rows. Selection, folds and toggles are
 * read here but come from the caller.
 */
import { type KeyboardEvent, type ReactNode, type RefObject, useEffect, useMemo } from 'react';
import rowStyles from '../../../kit/lists/rows.module.css';
import type { useListSelection } from '../../../kit/lists/use-list-selection.ts';
import { useVirtualRows } from '../../../kit/lists/use-virtual-rows.ts';
import type { ShownTodos } from '../../../kit/todos/use-shown-todos.ts';
import { t } from '../../../kit/translator.ts';
import type { DropTarget } from '../../model/ordering/plan-drop.ts';
import { blockLabel } from '../../model/todo-blocks.ts';
import type { ChatOfTodo } from '../../model/todo-chats.ts';
import type { TodoTree } from '../../model/todo-tree.ts';
import { ownerWord } from '../../owner/owner-words.ts';
import type { Toggle } from '../done/use-toggles.ts';
import { DONE_CAP } from '../list-rows.ts';
import type { GroupFolds } from '../use-group-folds.ts';
import type { TodoList } from '../use-todo-list.ts';
import { BlockCaption, DoneCap } from './captions.tsx';
import type { RowActions } from './row-content.tsx';
import { TodoRow } from './todo-row.tsx';
import styles from './todo-rows.module.css';
import { useRowDrag } from './use-row-drag.ts';

/** How high a row is taken to be until it is drawn. */
const TODO_ROW_ESTIMATE = 62;

interface TodoRowsProps extends Pick<ShownTodos, 'persons' | 'layer'> {
  list: TodoList;
  tree: TodoTree;
  folds: Pick<GroupFolds, 'isOpen' | 'motions' | 'expanded'>;
  toggles: ReadonlyMap<string, Toggle>;
  chatOf: ChatOfTodo;
  selection: Pick<ReturnType<typeof useListSelection>, 'selected' | 'ids' | 'selecting' | 'multi'>;
  /** A draft is open: nothing else is marked. */
  isWriting: boolean;
  listRef: RefObject<HTMLDivElement | null>;
  /** Gets the way to bring a row into view. */
  revealRef: RefObject<((id: string) => void) | undefined>;
  actions: RowActions;
  onKeyDown: (event: KeyboardEvent) => void;
  onMove: (moving: readonly string[], target: DropTarget) => void;
}

/** Draws what is in sight. It alone follows the scrolling and the dragging. */
export function TodoRows(props: TodoRowsProps): ReactNode {
  const { list, tree, folds, toggles, chatOf, selection, isWriting, listRef, revealRef } = props;
  const { persons, layer, actions, onKeyDown, onMove } = props;
  const { layout, keys, steps, today, tag, isGrouped } = list;
  const drag = useRowDrag({
    scroller: listRef,
    layout,
    selected: selection.ids,
    // Gives steps for expanded rows alone, since the drop line is worked out from them; any other
    // row counts as having none.
    stepsOf: (id) => (folds.expanded.has(id) && steps.get(id)) || [],
    onDrop: onMove,
  });
  // Scrolling during a drag can carry the dragged row out of the drawn range, hence its id as
  // `keep`.
  const rows = useVirtualRows({
    keys,
    estimate: TODO_ROW_ESTIMATE,
    scroller: listRef,
    remember: 'todos',
    keep: drag.dragged?.id,
  });
  // The ref is filled after drawing, so a caller must expect it to be empty before that.
  useEffect(() => {
    revealRef.current = rows.reveal;
  }, [revealRef, rows.reveal]);
  // Where `list.blocks` is undefined the map is empty, and no key is taken for a block caption.
  const blocks = useMemo(() => new Map(list.blocks?.map((block) => [block.key, block])), [list.blocks]);

  function drawRow(key: string, place: number) {
    const block = blocks.get(key);
    if (block) {
      return <BlockCaption key={key} measure={rows.measure(key)} label={blockLabel(block, today)} />;
    }
    if (key === DONE_CAP)
      return (
        <DoneCap
          key={key}
          measure={rows.measure(key)}
          count={layout.doneTop.length}
          isOpen={list.doneShown}
          onToggle={() => list.showDone(!list.doneShown)}
        />
      );
    // What is neither caption nor cap is taken for a to-do's id; one that the tree doesn't know
    // draws nothing.
    const todo = tree.byId.get(key);
    if (!todo) return null;
    const parent = layout.under.get(key);
    // The parent is named just for a step that stands apart from it; one drawn beneath its parent
    // needs no such hint.
    const partOf = parent === undefined ? tree.parentOf.get(key) : undefined;
    // A done to-do can be moved only as a step under a parent that isn't done itself: a done step
    // of an open parent passes, a done row without a parent above it doesn't. A tag or grouping
    // rules out dragging for every row, whatever this says.
    const isOrdered =
      todo.state !== 'done' || (parent !== undefined && tree.byId.get(parent)?.state !== 'done');
    return (
      <TodoRow
        key={key}
        todo={todo}
        place={place + 1}
        measure={rows.measure(key)}
        chatOf={chatOf}
        isStep={parent !== undefined}
        steps={tree.childrenOf.get(key)}
        due={list.due.get(key) ?? todo.due}
        owner={ownerWord(todo.ownerInfo, persons, layer)}
        partOf={partOf === undefined ? undefined : tree.byId.get(partOf)?.title}
        today={today}
        fold={steps.has(key) ? (folds.isOpen(key) ? 'open' : 'closed') : undefined}
        motion={parent === undefined ? undefined : folds.motions.get(parent)}
        isSelected={!isWriting && selection.selected.has(key)}
        isPicking={selection.selecting}
        toggle={toggles.get(key)}
        isDraggable={isOrdered && tag === undefined && !isGrouped}
        isDragged={drag.dragged?.moving.includes(key) ?? false}
        drop={drag.line?.id === key ? (drag.line.after ? 'after' : 'before') : undefined}
        actions={actions}
      />
    );
  }

  // `aria-rowcount` counts all keys, captions included, as the DOM holds just a part of them. With
  // `rows.start` at 40, a to-do drawn first gets place 41.
  return (
    // biome-ignore lint/a11y/useSemanticElements: a table would bring its own layout
    <div
      ref={rows.attach}
      className={`${rowStyles.rows} ${styles.scroller}`}
      role="grid"
      aria-label={t('todos.list')}
      aria-multiselectable
      aria-rowcount={keys.length}
      tabIndex={0}
      data-several={selection.multi || undefined}
      onKeyDown={onKeyDown}
      {...drag.handlers}
    >
      <div style={{ height: rows.before }} />
      {keys.slice(rows.start, rows.end).map((key, drawn) => drawRow(key, rows.start + drawn))}
      <div style={{ height: rows.after }} />
    </div>
  );
}
