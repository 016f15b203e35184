/** Where a dragged row may be dropped, and where the line is drawn that says so. */
import type { LibraryTodo } from '../../../../main/library/todos/todo.ts';
import type { TodoLayout } from '../todo-layout.ts';
import { type DropTarget, lineOf } from './plan-drop.ts';

/** `below`: the pointer is in the lower half of the row. */
export function dropAt(
  { under, kids }: Pick<TodoLayout, 'under' | 'kids'>,
  moving: readonly string[],
  over: string,
  below: boolean,
): DropTarget | undefined {
  const group = under.get(moving[0] ?? '');
  const isMoving = moving.includes(over);
  if (group !== undefined) {
    if (over === group) {
      const first = kids.get(group)?.find(({ id }) => !moving.includes(id));
      return first && { id: first.id, after: false };
    }
    return under.get(over) === group && !isMoving ? { id: over, after: below } : undefined;
  }
  const parent = under.get(over);
  if (parent !== undefined) return moving.includes(parent) ? undefined : { id: parent, after: true };
  return isMoving ? undefined : { id: over, after: below };
}

/** Where the line of a drop stands: after a row means after all its steps that are drawn below it. */
export function dropLine({ id, after }: DropTarget, drawnSteps: readonly LibraryTodo[]): DropTarget {
  const last = after ? drawnSteps.at(-1) : undefined;
  return last ? { id: last.id, after } : { id, after };
}

/** All that is selected, as long as it's of one line. */
export function dragSet(layout: TodoLayout, grabbed: string, selected: readonly string[]): readonly string[] {
  if (selected.length < 2 || !selected.includes(grabbed)) return [grabbed];
  const line = new Set(lineOf(layout, layout.under.get(grabbed)).map(({ id }) => id));
  return selected.every((id) => line.has(id)) ? selected : [grabbed];
}

/** Where a row goes one step up or down. */
export function nudgeAt(layout: TodoLayout, id: string, step: 1 | -1): DropTarget | undefined {
  const line = lineOf(layout, layout.under.get(id));
  const place = line.findIndex((row) => row.id === id);
  const neighbour = place < 0 ? undefined : line[place + step];
  return neighbour && { id: neighbour.id, after: step > 0 };
}

const EDGE_ZONE = 48;
const MAX_STEP = 20;

/** How far the list scrolls in a frame while a row is held at its edge: the nearer, the faster. */
export function edgeStep(y: number, top: number, bottom: number): number {
  const zone = Math.min(EDGE_ZONE, (bottom - top) / 3);
  if (zone <= 0) return 0;
  const stepAt = (depth: number) => Math.min(MAX_STEP, Math.ceil((MAX_STEP * depth) / zone));
  const [intoTop, intoBottom] = [top + zone - y, y - (bottom - zone)];
  if (intoTop > 0) return -stepAt(intoTop);
  return intoBottom > 0 ? stepAt(intoBottom) : 0;
}
