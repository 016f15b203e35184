/** How high the rows of a panel above the composer may grow, in pixels. */
export interface TrayRoom {
  /** While it is collapsed: most of the room is the conversation's. */
  rows: number;
  /** While it is open. */
  open: number;
}

const EDGE = 12;
const ROWS_SHARE = 0.4;
const ROWS_LEAST = 40;

/** `top` is the column's; `chrome` is what of the panel's height isn't rows. */
export function trayRoom(top: number, trayBottom: number, chrome: number): TrayRoom {
  const room = trayBottom - Math.max(0, top) - EDGE - chrome;
  return {
    rows: Math.max(ROWS_LEAST, Math.floor(room * ROWS_SHARE)),
    open: Math.max(ROWS_LEAST, Math.floor(room)),
  };
}
