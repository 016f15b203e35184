import {
  BAR_DOCKS,
  type BarDock,
  type BlockedEdge,
  type Point,
  type Size,
} from '../../../main/dictation/bar/bar-layout.ts';

export const TARGET_SHORT = 32;
export const TARGET_LONG = 112;
const TARGET_SIDE_MARGIN = 20;
const TARGET_BOTTOM_MARGIN = 22;

export function dockCentres({ width, height }: Size): Record<BarDock, Point> {
  const fromSide = TARGET_SIDE_MARGIN + TARGET_SHORT / 2;
  return {
    left: { x: fromSide, y: height / 2 },
    right: { x: width - fromSide, y: height / 2 },
    bottom: { x: width / 2, y: height - TARGET_BOTTOM_MARGIN - TARGET_SHORT / 2 },
  };
}

/** Of two that are equally near, the earlier. */
export function nearestDock(point: Point, area: Size, blocked: BlockedEdge): BarDock {
  const centres = dockCentres(area);
  const away = (dock: BarDock) => Math.hypot(point.x - centres[dock].x, point.y - centres[dock].y);
  return BAR_DOCKS.filter((dock) => dock !== blocked).reduce((best, dock) =>
    away(dock) < away(best) ? dock : best,
  );
}
