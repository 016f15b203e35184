/**
 * Where the window's own buttons stand in its title band: those of a Mac, then the page's sidebar button, Back and
 * Forward. What lies under them keeps clear.
 */
const TRAFFIC_LIGHTS = { y: 18, size: 14 };
export const TRAFFIC_LIGHTS_CENTRE = TRAFFIC_LIGHTS.y + TRAFFIC_LIGHTS.size / 2;

/** Where the page's buttons begin: on a Mac, after the system's. */
export function controlsLeft(windows: boolean): number {
  return windows ? 12 : 86;
}

const CONTROLS_WIDTH = 80;

export function controlsEnd(windows: boolean): number {
  return controlsLeft(windows) + CONTROLS_WIDTH;
}

/** How far a toolbar keeps from its column's edge where no button stands. */
export const TOOLBAR_INSET = 20;

export interface TitleBand {
  /** The window's tabs stand in the band, so that a toolbar lies below it. */
  tabStrip: boolean;
  windows: boolean;
}

/** How far the first toolbar beside the sidebar keeps from its own edge. */
export function toolbarInset(sidebar: number, { tabStrip, windows }: TitleBand): number {
  return tabStrip ? TOOLBAR_INSET : Math.max(TOOLBAR_INSET, controlsEnd(windows) - sidebar);
}
