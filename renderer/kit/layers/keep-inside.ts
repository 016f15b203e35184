/** Keeps a layer where it can be seen: inside the window and inside every pane that would cut it off. */

interface Span {
  start: number;
  end: number;
}

export interface Room {
  across: Span;
  down: Span;
}

/** Free between a layer and the window's edge, in pixels. */
const MARGIN = 8;

/** What is left of the window once every ancestor that clips has taken its part. */
export function roomOf(layer: Element): Room {
  const { clientWidth, clientHeight } = document.documentElement;
  const room: Room = {
    across: { start: MARGIN, end: clientWidth - MARGIN },
    down: { start: MARGIN, end: clientHeight - MARGIN },
  };
  // What the body would clip, the window does.
  for (let pane = layer.parentElement; pane && pane !== document.body; pane = pane.parentElement) {
    const { overflowX, overflowY, scrollPaddingBottom } = getComputedStyle(pane);
    const box = pane.getBoundingClientRect();
    if (overflowX !== 'visible')
      room.across = shared(room.across, box.left + pane.clientLeft, pane.clientWidth);
    // A pane tells by its scroll padding how much of it lies under something, as a feed does under its composer.
    const uncovered = pane.clientHeight - (Number.parseFloat(scrollPaddingBottom) || 0);
    if (overflowY !== 'visible') room.down = shared(room.down, box.top + pane.clientTop, uncovered);
  }
  return room;
}

function shared(span: Span, start: number, length: number): Span {
  return { start: Math.max(span.start, start), end: Math.min(span.end, start + length) };
}

/** How far a span must move to fit into its room: in whole pixels, and never so far that its start is lost. */
export function shiftInto(room: Span, { start, end }: Span): number {
  if (start < room.start) return Math.ceil(room.start - start);
  if (end > room.end) return Math.floor(Math.max(room.end - end, room.start - start));
  return 0;
}

/** Whether a layer that hangs from `trigger` is better off above it: it doesn't fit below, and there is more room. */
export function belongsAbove(layer: HTMLElement, trigger: Element): boolean {
  const { start, end } = roomOf(layer).down;
  const { top, bottom } = trigger.getBoundingClientRect();
  return top + layer.offsetTop + layer.offsetHeight > end && top - start > end - bottom;
}

const shifts = new WeakMap<HTMLElement, { x: number; y: number }>();

function settle(layer: HTMLElement) {
  const room = roomOf(layer);
  capHeight(layer, room.down.end - room.down.start);

  const box = layer.getBoundingClientRect();
  const applied = shifts.get(layer) ?? { x: 0, y: 0 };
  const x = shiftInto(room.across, { start: box.left - applied.x, end: box.right - applied.x });
  const y = shiftInto(room.down, { start: box.top - applied.y, end: box.bottom - applied.y });
  if (x === applied.x && y === applied.y) return;
  shifts.set(layer, { x, y });
  layer.style.translate = x || y ? `${x}px ${y}px` : '';
  // The arrow of a panel moves back by as much and so keeps pointing at the trigger.
  layer.style.setProperty('--shift', x ? `${x}px` : null);
  layer.toggleAttribute('data-covers-trigger', y !== 0);
}

/** A layer taller than its room scrolls. Its own height shows only while nothing caps it. */
function capHeight(layer: HTMLElement, height: number) {
  const { scrollTop } = layer;
  layer.style.maxHeight = '';
  layer.style.overflowY = '';
  if (layer.offsetHeight <= height) return;
  layer.style.maxHeight = `${height}px`;
  layer.style.overflowY = 'auto';
  layer.scrollTop = scrollTop;
}

/** Fits the layer now and whenever its size, the window's or its place changes, until it is told to stop. */
export function keepInside(layer: HTMLElement): () => void {
  const settleNow = () => settle(layer);
  const scrolled = ({ target }: Event) => {
    if (target !== layer && target instanceof Node && target.contains(layer)) settleNow();
  };
  const sizes = new ResizeObserver(settleNow);
  sizes.observe(layer);
  window.addEventListener('resize', settleNow);
  document.addEventListener('scroll', scrolled, { capture: true, passive: true });
  settleNow();
  return () => {
    sizes.disconnect();
    window.removeEventListener('resize', settleNow);
    document.removeEventListener('scroll', scrolled, { capture: true });
  };
}
