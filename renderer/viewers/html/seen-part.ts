/** What the user sees of a box of the page: not what is scrolled out, nor what lies under the composer. */
import type { FrameRequest, Rectangle } from '../../../main/files/html-frame.ts';
import { composerAreaOf, SCROLLER } from '../../conversation/scroller/scroller-marks.ts';

interface Edges {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

export type Placing = Pick<FrameRequest, 'contentBounds'> & { bounds: Rectangle };

/** The part of a box that is in sight; none while nothing of it is. */
export function seenPartOf(box: Element): Placing | undefined {
  const whole = rounded(box.getBoundingClientRect());
  let seen = cut(whole, { left: 0, top: 0, right: innerWidth, bottom: innerHeight });
  for (let around = box.parentElement; around; around = around.parentElement)
    seen = underComposer(around, cut(seen, clippingEdges(around)));

  const { left, top, right, bottom } = rounded(seen);
  if (right <= left || bottom <= top) return undefined;
  return {
    bounds: { x: left, y: top, width: right - left, height: bottom - top },
    contentBounds: {
      x: whole.left - left,
      y: whole.top - top,
      width: whole.right - whole.left,
      height: whole.bottom - whole.top,
    },
  };
}

/** The inside of an element's borders, in the directions in which it cuts off what it holds. */
function clippingEdges(element: Element): Partial<Edges> {
  const { overflowX, overflowY } = getComputedStyle(element);
  if (overflowX === 'visible' && overflowY === 'visible') return {};
  const outer = element.getBoundingClientRect();
  const left = outer.left + element.clientLeft;
  const top = outer.top + element.clientTop;
  return {
    ...(overflowX !== 'visible' && { left, right: left + element.clientWidth }),
    ...(overflowY !== 'visible' && { top, bottom: top + element.clientHeight }),
  };
}

/** A conversation goes on below its composer, and below the way to its end, which stands out over that. */
function underComposer(around: Element, seen: Edges): Edges {
  const composer = around.matches(SCROLLER) ? composerAreaOf(around) : undefined;
  if (!composer) return seen;
  const tops = [composer, ...composer.children].map((part) => part.getBoundingClientRect().top);
  return cut(seen, { bottom: Math.min(...tops) });
}

function cut(edges: Edges, by: Partial<Edges>): Edges {
  return {
    left: Math.max(edges.left, by.left ?? edges.left),
    top: Math.max(edges.top, by.top ?? edges.top),
    right: Math.min(edges.right, by.right ?? edges.right),
    bottom: Math.min(edges.bottom, by.bottom ?? edges.bottom),
  };
}

function rounded({ left, top, right, bottom }: Edges): Edges {
  return {
    left: Math.round(left),
    top: Math.round(top),
    right: Math.round(right),
    bottom: Math.round(bottom),
  };
}

const PROBE_STEP = 32;
const PROBE_MAX = 14;

/** Whether something of the page lies over the part of the box, looked for at points of a grid. */
export function coveredBy(box: Element, { x, y, width, height }: Rectangle): boolean {
  // The pointer goes through this one, and no point finds it.
  const overlay = document.querySelector('[data-drop-overlay]');
  if (overlay?.parentElement?.contains(box)) return true;

  const columns = probes(width);
  const rows = probes(height);
  for (let row = 0; row < rows; row++)
    for (let column = 0; column < columns; column++) {
      const over = document.elementFromPoint(
        x + ((column + 0.5) * width) / columns,
        y + ((row + 0.5) * height) / rows,
      );
      if (over && !box.contains(over)) return true;
    }
  return false;
}

function probes(length: number): number {
  return Math.max(1, Math.min(PROBE_MAX, Math.ceil(length / PROBE_STEP)));
}
