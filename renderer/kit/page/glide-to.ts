import { motionAllowed } from '../look/motion.ts';
import { drawAllNow } from './draw-later.ts';

/** Rises from an element that is about to be glided to, so that a pane which scrolls by itself can let go first. */
export const BEFORE_GLIDE = 'beforeglide';

/**
 * Brings an element smoothly to the middle of its pane. It may not be drawn yet, and what came in above it on the way
 * would have the view miss it.
 */
export function glideTo<Found extends Element>(find: () => Found | null | undefined): Found | undefined {
  drawAllNow();
  const element = find();
  if (!element) return undefined;
  element.dispatchEvent(new Event(BEFORE_GLIDE, { bubbles: true }));
  element.scrollIntoView({ block: 'center', behavior: motionAllowed() ? 'smooth' : 'auto' });
  return element;
}
