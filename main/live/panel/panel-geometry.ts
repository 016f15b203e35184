/**
 * The panel is one window that changes its frame with what it shows: the pill against an edge of a display's work
 * area, and the open panel or a card in the pill's place. All lengths are device-independent pixels.
 */
import type { PanelEdge, Rectangle } from './panel-messages.ts';
import type { PanelPlacement, PillPlace } from './panel-placement.ts';

export type Size = Pick<Rectangle, 'width' | 'height'>;

const PILL_WIDTH = 22;
/** The length of the pill's body. The stop button follows it, and counts for nothing that is placed by the pill. */
const PILL_HEIGHT = 84;
const STOP_HEIGHT = 26;
export const PILL_WINDOW: Size = { width: PILL_WIDTH, height: PILL_HEIGHT + STOP_HEIGHT };
const BOTTOM_PILL_WINDOW: Size = { width: PILL_WINDOW.height, height: PILL_WINDOW.width };
const EDGE_MARGIN = 8;
const BOTTOM_SNAP = 120;

/** Transparent, on each side of the open panel. */
const PANEL_MARGIN = 4;
const withMargins = (length: number) => length + 2 * PANEL_MARGIN;
const BOTTOM_OPEN: Size = { width: withMargins(560), height: withMargins(290) };
export const OPEN_WIDTH = withMargins(300);
export const ASK_WIDTH = withMargins(400);
const OPEN_HEIGHT = withMargins(380);
const MIN_OPEN_HEIGHT = withMargins(220);
const MAX_OPEN_SHARE = 0.7;

export const TOOLTIP_WINDOW: Size = { width: 284, height: 56 };
const TOOLTIP_GAP = 8;
const TOOLTIP_DROP = 10;

/** Until the page says how large it drew them. */
export const CARD_WINDOW: Size = { width: 720, height: 44 };
export const PROBLEM_WINDOW: Size = { width: 288, height: 150 };
export const MAX_CARD: Size = { width: 1200, height: 400 };

const between = (least: number, value: number, most: number) => Math.min(Math.max(value, least), most);

/** A frame that is larger than the area keeps to its right and bottom. */
export function clamp(frame: Rectangle, area: Rectangle): Rectangle {
  return {
    ...frame,
    x: between(area.x, frame.x, area.x + area.width - frame.width),
    y: between(area.y, frame.y, area.y + area.height - frame.height),
  };
}

export function clampOpenHeight(height: number, area: Rectangle): number {
  const most = Math.max(MIN_OPEN_HEIGHT, MAX_OPEN_SHARE * area.height);
  return Math.round(between(MIN_OPEN_HEIGHT, height, most));
}

/** How large the open panel is. At the bottom it has one size. */
export function openSize({ edge, panelHeight }: PanelPlacement, width: number, area: Rectangle): Size {
  if (edge === 'bottom') return BOTTOM_OPEN;
  return { width, height: clampOpenHeight(panelHeight ?? OPEN_HEIGHT, area) };
}

export function pillFrame(place: PillPlace, area: Rectangle): Rectangle {
  const inset = EDGE_MARGIN + PILL_WIDTH;
  if (place.edge === 'bottom') {
    const x = Math.round(area.x + place.alongFraction * area.width - PILL_HEIGHT / 2);
    return clamp({ x, y: area.y + area.height - inset, ...BOTTOM_PILL_WINDOW }, area);
  }
  const x = place.edge === 'left' ? area.x + EDGE_MARGIN : area.x + area.width - inset;
  return clamp({ x, y: Math.round(area.y + place.topFraction * area.height), ...PILL_WINDOW }, area);
}

export function pillBody(pill: Rectangle, edge: PanelEdge): Rectangle {
  return edge === 'bottom' ? { ...pill, width: PILL_HEIGHT } : { ...pill, height: PILL_HEIGHT };
}

/** A card or the open panel grows out of the pill's body, away from the edge. */
export function besidePill(size: Size, pill: Rectangle, edge: PanelEdge, area: Rectangle): Rectangle {
  const corners = {
    left: { x: pill.x, y: pill.y },
    right: { x: pill.x + pill.width - size.width, y: pill.y },
    bottom: { x: Math.round(pill.x + (pill.width - size.width) / 2), y: pill.y + pill.height - size.height },
  };
  return clamp({ ...corners[edge], ...size }, area);
}

export function tooltipFrame(pill: Rectangle, edge: PanelEdge): Rectangle {
  const { width, height } = TOOLTIP_WINDOW;
  const corners = {
    left: { x: pill.x + pill.width + TOOLTIP_GAP, y: pill.y + TOOLTIP_DROP },
    right: { x: pill.x - TOOLTIP_GAP - width, y: pill.y + TOOLTIP_DROP },
    bottom: { x: Math.round(pill.x + (PILL_HEIGHT - width) / 2), y: pill.y - TOOLTIP_GAP - height },
  };
  return { ...corners[edge], width, height };
}

/** Where the pill comes to rest when its window is let go at this frame. */
export function placementAfterDrag(frame: Rectangle, area: Rectangle, old: PanelPlacement): PanelPlacement {
  const middle = frame.x + frame.width / 2 - area.x;
  if (area.y + area.height - (frame.y + frame.height) > BOTTOM_SNAP) {
    const topFraction = area.height > 0 ? between(0, (frame.y - area.y) / area.height, 1) : 0;
    return movedTo({ edge: middle < area.width / 2 ? 'left' : 'right', topFraction }, old);
  }
  const isPill = frame.width === BOTTOM_PILL_WINDOW.width && frame.height === BOTTOM_PILL_WINDOW.height;
  const along = isPill ? middle - STOP_HEIGHT / 2 : middle;
  const alongFraction = area.width > 0 ? between(0, along / area.width, 1) : 0.5;
  return movedTo({ edge: 'bottom', alongFraction }, old);
}

/** The middle of the pill's body lies at this fraction of an edge. */
export function placeAlong(edge: PanelEdge, along: number, { height }: Rectangle): PillPlace {
  if (edge === 'bottom') return { edge, alongFraction: along };
  return { edge, topFraction: height > 0 ? between(0, along - PILL_HEIGHT / 2 / height, 1) : 0 };
}

export function movedTo(place: PillPlace, old: PanelPlacement): PanelPlacement {
  return { ...place, open: old.open, ...keptHeight(old) };
}

function keptHeight({ panelHeight }: PanelPlacement): Pick<PanelPlacement, 'panelHeight'> {
  return panelHeight === undefined ? {} : { panelHeight };
}
