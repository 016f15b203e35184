import { motionAllowed } from '../../kit/look/motion.ts';
import { scrollerOf } from '../../kit/page/scroller-of.ts';
import { followDelta } from './playing-line.ts';

/** Brings a line to where it is read best, unless it stands well enough. */
export function follow(line: Element) {
  const scroller = scrollerOf(line);
  if (!scroller) return;
  const height = scroller.clientHeight;
  const delta = followDelta(line.getBoundingClientRect().top - scroller.getBoundingClientRect().top, height);
  if (delta === 0) return;
  const glides = motionAllowed() && Math.abs(delta) <= height;
  scroller.scrollBy({ top: delta, behavior: glides ? 'smooth' : 'auto' });
}
