/** Dragging rows into another order. The list listens for all of its rows. */
import { type DragEvent, type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react';
import type { LibraryTodo } from '../../../../main/library/todos/todo.ts';
import { useStableActions } from '../../../kit/page/use-stable-actions.ts';
import { dragSet, dropAt, dropLine, edgeStep } from '../../model/ordering/drop-target.ts';
import type { DropTarget } from '../../model/ordering/plan-drop.ts';
import type { TodoLayout } from '../../model/todo-layout.ts';

interface RowDragOptions {
  scroller: RefObject<HTMLElement | null>;
  layout: TodoLayout;
  /** In the order of the list. */
  selected: readonly string[];
  stepsOf: (id: string) => readonly LibraryTodo[];
  onDrop: (moving: readonly string[], target: DropTarget) => void;
}

interface Drag {
  id: string;
  moving: readonly string[];
}

/**
 * A drag runs from `onDragStart` through `aim` on each `onDragOver` to `onDrop` or `onDragEnd`,
 * which both finish in `end`. The refs hold what is true right now, as handlers can fire again
 * before React has drawn; the state beside them serves drawing alone.
 */
export function useRowDrag({ scroller, layout, selected, stepsOf, onDrop }: RowDragOptions) {
  const drag = useRef<Drag>(undefined);
  const target = useRef<DropTarget>(undefined);
  /** What is drawn as being dragged, and the line where it would land. */
  const [shown, setShown] = useState<Drag>();
  const [line, setLine] = useState<DropTarget>();
  // The pointer's last height, and the animation frame that is pending, 0 for none.
  const edge = useRef({ y: 0, frame: 0 });

  // `dragover` keeps firing while the pointer rests, so an unchanged target returns early and sets
  // no state. The drop goes by `target`; `line` is for drawing and also takes the row's steps into
  // account.
  function aim(next: DropTarget | undefined) {
    if (target.current?.id === next?.id && target.current?.after === next?.after) return;
    target.current = next;
    setLine(next && dropLine(next, stepsOf(next.id)));
  }

  // Asks for itself again each frame until the step is 0 or the drag is over. The frame is cleared
  // first, so that after a stop the next `dragover` can start it anew.
  function scrollAtEdge() {
    edge.current.frame = 0;
    const list = scroller.current;
    if (!list || !drag.current) return;
    const { top, bottom } = list.getBoundingClientRect();
    const step = edgeStep(edge.current.y, top, bottom);
    if (step === 0) return;
    list.scrollBy({ top: step, behavior: 'instant' });
    edge.current.frame = requestAnimationFrame(scrollAtEdge);
  }

  function stopScrolling() {
    cancelAnimationFrame(edge.current.frame);
    edge.current.frame = 0;
  }

  // `dragend` can follow a drop and run this a second time, which then finds nothing left to
  // clear.
  function end() {
    drag.current = undefined;
    aim(undefined);
    setShown(undefined);
    stopScrolling();
  }

  const follow = useEffectEvent(({ clientY }: MouseEvent) => {
    if (!drag.current) return;
    edge.current.y = clientY;
    // `||=` keeps it to one pending frame; otherwise each `dragover` would start a loop of its own
    // and the scrolling would speed up.
    edge.current.frame ||= requestAnimationFrame(scrollAtEdge);
  });
  const leave = useEffectEvent(stopScrolling);

  // Held above or below the rows, over the rest of their column, it scrolls on.
  useEffect(() => {
    const column = scroller.current?.parentElement;
    if (!column) return;
    // `dragleave` also fires on the way from one child to another, so the scrolling stops only if
    // the pointer's new place is outside the column.
    const leaveColumn = ({ relatedTarget }: MouseEvent) => {
      if (!(relatedTarget instanceof Node && column.contains(relatedTarget))) leave();
    };
    column.addEventListener('dragover', follow);
    column.addEventListener('dragleave', leaveColumn);
    return () => {
      column.removeEventListener('dragover', follow);
      column.removeEventListener('dragleave', leaveColumn);
      leave();
    };
  }, [scroller]);

  const handlers = useStableActions({
    onDragStart(event: DragEvent<HTMLElement>) {
      const id = rowAt(event)?.dataset.rowId;
      if (id === undefined) return;
      const started = { id, moving: dragSet(layout, id, selected) };
      drag.current = started;
      event.dataTransfer.setData('text/plain', id);
      event.dataTransfer.effectAllowed = 'move';
      // The picture that follows the pointer is taken of the row as it was.
      setTimeout(() => drag.current === started && setShown(started));
    },
    onDragOver(event: DragEvent<HTMLElement>) {
      const { current } = drag;
      if (!current) return;
      const row = rowAt(event);
      const over = row?.dataset.rowId;
      const { top = 0, height = 0 } = row?.getBoundingClientRect() ?? {};
      // For a row at 100 that is 60 high the middle is 130: a pointer at 131 counts as below, one
      // at 130 doesn't.
      const isBelow = event.clientY > top + height / 2;
      aim(over === undefined ? undefined : dropAt(layout, current.moving, over, isBelow));
      // `aim` has already set the ref, so this sees the new target. The browser allows a drop only
      // where `dragover` was prevented, so places without a target refuse it.
      if (!target.current) return;
      event.preventDefault();
      event.dataTransfer.dropEffect = 'move';
    },
    onDragLeave({ currentTarget, relatedTarget }: DragEvent<HTMLElement>) {
      if (!(relatedTarget instanceof Node && currentTarget.contains(relatedTarget))) aim(undefined);
    },
    onDrop(event: DragEvent<HTMLElement>) {
      if (!drag.current) return;
      event.preventDefault();
      // Has to come before `end`, which clears both refs.
      if (target.current) onDrop(drag.current.moving, target.current);
      end();
    },
    onDragEnd: end,
  });

  return { handlers, dragged: shown, line };
}

/**
 * Captions carry no `data-row-id`, so over them this gives null and the target is cleared.
 */
function rowAt({ target }: DragEvent<HTMLElement>): HTMLElement | null {
  return target instanceof Element ? target.closest<HTMLElement>('[data-row-id]') : null;
}
