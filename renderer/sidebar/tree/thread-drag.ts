/**
 * Dragging a root to another place or group. A drag lives in the listeners that its press adds and draws for itself:
 * the tree hears nothing of it until the drop.
 */
import { swallowClick } from '../../kit/page/swallow-click.ts';
import { groupWithRoot, type TreeGroup } from '../threads/tree-groups.ts';
import { type DragMarks, showDrag } from './drag-marks.ts';
import { type DropTarget, placeAt, targetAt } from './drop-targets.ts';

export interface ThreadDrop {
  id: string;
  /** Keys of groups. */
  from: string;
  to: string;
  /** None for a drop on a heading. */
  place?: number;
}

const DRAG_THRESHOLD = 4;

/** `groups` is asked at every move: threads come and go meanwhile. */
export function startThreadDrag(
  press: PointerEvent,
  groups: () => readonly TreeGroup[],
  canDrag: (id: string) => boolean,
  onDrop: (drop: ThreadDrop) => void,
) {
  if (press.button !== 0 || press.metaKey || press.ctrlKey || press.shiftKey) return;
  const row = press.target instanceof Element ? press.target.closest<HTMLElement>('[data-thread]') : null;
  const id = row?.dataset.thread;
  const from = id && groupWithRoot(groups(), id)?.key;
  if (!row || !id || !from || !canDrag(id)) return;

  const pressed = new AbortController();
  const { signal } = pressed;
  let marks: DragMarks | undefined;
  let target: DropTarget | undefined;
  let isCancelled = false;

  const move = ({ clientX: x, clientY: y }: PointerEvent) => {
    if (isCancelled || (!marks && Math.hypot(x - press.clientX, y - press.clientY) < DRAG_THRESHOLD)) return;
    marks ??= showDrag(row, from);
    target = targetAt(x, y, groups());
    marks.follow(target, y);
  };

  const cancel = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || !marks || isCancelled) return;
    event.preventDefault();
    isCancelled = true;
    marks.remove();
  };

  const end = () => {
    pressed.abort();
    marks?.remove();
  };

  const release = () => {
    end();
    if (!marks) return;
    swallowClick();
    const landing = target && !isCancelled && landingOf(target, id, from);
    if (landing) onDrop({ id, from, ...landing });
  };

  window.addEventListener('pointermove', move, { signal });
  window.addEventListener('pointerup', release, { signal });
  window.addEventListener('pointercancel', end, { signal });
  window.addEventListener('keydown', cancel, { capture: true, signal });
  window.addEventListener('selectstart', (event) => event.preventDefault(), { signal });
}

function landingOf(
  target: DropTarget,
  id: string,
  from: string,
): Pick<ThreadDrop, 'to' | 'place'> | undefined {
  if (target.kind === 'into') return target.group === from ? undefined : { to: target.group };
  const place = placeAt(target.group, id, target.anchor, target.after, Date.now());
  return place === undefined ? undefined : { to: target.group.key, place };
}
