/** A rubber band: drawn from an empty place of the grid, it selects the tiles that it crosses. */
import { type PointerEvent, useState } from 'react';
import { within } from '../../../main/base/values/within.ts';
import { type Box, idsInBox } from '../../kit/lists/list-selection.ts';
import { isCommandKey } from '../../kit/platform.ts';

/** Below this, a hand only trembled. */
const DRAG_FROM = 4;

interface Point {
  x: number;
  y: number;
}

interface Drag {
  from: Point;
  /** What was selected before, and stays so. */
  base: ReadonlySet<string>;
  tiles: readonly { id: string; box: Box }[];
  /** How far the band may go: beyond the content it would make the list longer, and its scroll bar come. */
  edge: Point;
  /** None until the pointer has gone far enough. */
  band?: Box;
}

interface MarqueeOptions {
  selected: ReadonlySet<string>;
  /** All tiles, in the order of the list. */
  tiles: () => Drag['tiles'];
  pick: (ids: readonly string[]) => void;
}

/** The handlers are for the element that scrolls, and the band lies in its content. */
export function useMarquee({ selected, tiles, pick }: MarqueeOptions) {
  const [drag, setDrag] = useState<Drag>();
  const end = () => setDrag(undefined);

  return {
    band: drag?.band,
    handlers: {
      onPointerDown(event: PointerEvent<HTMLElement>) {
        const { button, target, currentTarget, pointerId } = event;
        if (button !== 0 || (target instanceof Element && target.closest('[role="option"]'))) return;
        const from = pointIn(event);
        if (from.x - currentTarget.scrollLeft >= currentTarget.clientWidth) return;
        currentTarget.setPointerCapture(pointerId);
        const adds = isCommandKey(event) || event.shiftKey;
        const edge = { x: currentTarget.clientWidth, y: currentTarget.scrollHeight };
        setDrag({ from, base: adds ? selected : new Set(), tiles: tiles(), edge });
      },
      onPointerMove(event: PointerEvent<HTMLElement>) {
        if (!drag) return;
        const { from, base, edge } = drag;
        const to = pointIn(event);
        if (!drag.band && Math.hypot(to.x - from.x, to.y - from.y) < DRAG_FROM) return;
        const band = between(from, { x: within(0, to.x, edge.x), y: within(0, to.y, edge.y) });
        setDrag({ ...drag, band });
        const crossed = new Set(idsInBox(band, drag.tiles));
        pick(drag.tiles.map(({ id }) => id).filter((id) => base.has(id) || crossed.has(id)));
      },
      onPointerUp: end,
      onPointerCancel: end,
    },
  };
}

function pointIn({ clientX, clientY, currentTarget }: PointerEvent<HTMLElement>): Point {
  const { left, top } = currentTarget.getBoundingClientRect();
  return { x: clientX - left + currentTarget.scrollLeft, y: clientY - top + currentTarget.scrollTop };
}

function between(one: Point, other: Point): Box {
  return {
    left: Math.min(one.x, other.x),
    top: Math.min(one.y, other.y),
    right: Math.max(one.x, other.x),
    bottom: Math.max(one.y, other.y),
  };
}
