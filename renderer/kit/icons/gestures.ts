/** What is pressed on the ring's touch surface: once, twice, or for a while. */
import { outline } from './drawing.ts';

const SURFACE = '<rect x="3" y="4.5" width="22" height="15" rx="7.5"/>';

export const gestureTap = outline(`${SURFACE}<circle cx="14" cy="12" r="1.5" fill="currentColor"/>`, 28, 24);
export const gestureDouble = outline(
  `${SURFACE}<g fill="currentColor"><circle cx="10" cy="12" r="1.5"/><circle cx="18" cy="12" r="1.5"/></g>`,
  28,
  24,
);
export const gestureHold = outline(`${SURFACE}<path stroke-width="4.9" d="M10 12h8"/>`, 28, 24);
