import { motionAllowed } from '../look/motion.ts';

/** Rises from an element that is about to be glided to, so that a pane which scrolls by itself can let go first. */
export const BEFORE_GLIDE = 'beforeglide';

/** Brings an element smoothly to the middle of its pane. */
export function glideTo(element: Element) {
  element.dispatchEvent(new Event(BEFORE_GLIDE, { bubbles: true }));
  element.scrollIntoView({ block: 'center', behavior: motionAllowed() ? 'smooth' : 'auto' });
}
