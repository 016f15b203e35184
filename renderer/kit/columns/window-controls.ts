/**
 * Where the window's own buttons stand in its title band: those of a Mac, then the page's sidebar button, Back and
 * Forward. What lies under them keeps clear.
 */
const TRAFFIC_LIGHTS = { y: 18, size: 14 };
export const TRAFFIC_LIGHTS_CENTRE = TRAFFIC_LIGHTS.y + TRAFFIC_LIGHTS.size / 2;

/** Where the page's buttons begin: on a Mac, after the system's. */
export const CONTROLS_LEFT = { mac: 86, windows: 12 };

export const TOOLBAR_INSET = { open: 20, controls: 166 };

export function controlsEnd(windows: boolean): number {
  return windows
    ? TOOLBAR_INSET.controls - (CONTROLS_LEFT.mac - CONTROLS_LEFT.windows)
    : TOOLBAR_INSET.controls;
}

export interface TitleBand {
  /** The window's tabs stand in the band, so that a toolbar lies below it. */
  tabStrip: boolean;
  windows: boolean;
}

/** How far the first toolbar beside the sidebar keeps from its own edge. */
export function toolbarInset(sidebar: number, { tabStrip, windows }: TitleBand): number {
  return tabStrip ? TOOLBAR_INSET.open : Math.max(TOOLBAR_INSET.open, controlsEnd(windows) - sidebar);
}
