/**
 * Where the bar's window stands and how large it is. The window is never larger than what its page draws needs,
 * so the page names an extent and both sides read its size here.
 */
export const BAR_DOCKS = ['bottom', 'left', 'right'] as const;
export type BarDock = (typeof BAR_DOCKS)[number];
const DEFAULT_DOCK: BarDock = 'right';

/** The edge that the system's strip of windows takes: Stage Manager, on a Mac. */
export type BlockedEdge = 'left' | 'right' | null;

export const BAR_EXTENTS = ['rest', 'capsule', 'hover', 'message', 'panel', 'drag'] as const;
export type BarExtent = (typeof BAR_EXTENTS)[number];

export interface Point {
  x: number;
  y: number;
}

export interface Size {
  width: number;
  height: number;
}

export type Area = Point & Size;

/** A drag takes the whole work area. */
type SizedExtent = Exclude<BarExtent, 'drag'>;

const EXTENT_SIZE: Record<SizedExtent, { side: Size; bottom: Size }> = {
  rest: { side: { width: 64, height: 112 }, bottom: { width: 112, height: 64 } },
  capsule: { side: { width: 80, height: 176 }, bottom: { width: 176, height: 80 } },
  hover: { side: { width: 224, height: 176 }, bottom: { width: 240, height: 160 } },
  message: { side: { width: 576, height: 176 }, bottom: { width: 576, height: 160 } },
  panel: { side: { width: 432, height: 376 }, bottom: { width: 416, height: 400 } },
};

export function isBarDock(value: unknown): value is BarDock {
  return BAR_DOCKS.some((dock) => dock === value);
}

export function shownDock(saved: BarDock | undefined, blocked: BlockedEdge): BarDock {
  const dock = saved ?? DEFAULT_DOCK;
  if (dock !== blocked) return dock;
  return dock === 'left' ? 'right' : 'left';
}

export function barBounds(workArea: Area, dock: BarDock, extent: BarExtent): Area {
  if (extent === 'drag') return workArea;
  const wanted = sizeOf(dock, extent);
  const width = Math.min(wanted.width, workArea.width);
  const height = Math.min(wanted.height, workArea.height);
  const free = { x: workArea.width - width, y: workArea.height - height };
  const { x, y } = {
    left: { x: 0, y: Math.round(free.y / 2) },
    right: { x: free.x, y: Math.round(free.y / 2) },
    bottom: { x: Math.round(free.x / 2), y: free.y },
  }[dock];
  return { x: workArea.x + x, y: workArea.y + y, width, height };
}

export function extentHolds(dock: BarDock, outer: BarExtent, inner: BarExtent): boolean {
  if (outer === 'drag' || inner === 'drag') return outer === 'drag';
  const [room, needed] = [sizeOf(dock, outer), sizeOf(dock, inner)];
  return needed.width <= room.width && needed.height <= room.height;
}

/** Between such two the window grows one way and shrinks the other. */
export function extentsCross(dock: BarDock, one: BarExtent, other: BarExtent): boolean {
  return !extentHolds(dock, one, other) && !extentHolds(dock, other, one);
}

function sizeOf(dock: BarDock, extent: SizedExtent): Size {
  return EXTENT_SIZE[extent][dock === 'bottom' ? 'bottom' : 'side'];
}
