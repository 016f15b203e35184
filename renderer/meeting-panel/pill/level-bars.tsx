/*
 * Moves the pill's bars about thirty times a second. Each drawing asks page.level for a frame and
 * turns it into widths, which go straight onto the elements.
 */
import { useLayoutEffect, useRef } from 'react';
import { motionAllowed } from '../../kit/look/motion.ts';
import { page } from '../page.ts';
import { barWidths, PILL_BARS } from './live-level.ts';
import styles from './pill.module.css';

const FRAME_MS = 1000 / 30;
const BARS = Array.from({ length: PILL_BARS }, (_, bar) => bar);

/** The lengths are set on the bars themselves: sound never draws a component. */
export function LevelBars() {
  const bars = useRef<HTMLSpanElement>(null);

  useLayoutEffect(() => {
    const strokes = [...(bars.current?.querySelectorAll('i') ?? [])];
    function drawBars(): void {
      // The frame counts in seconds. Whether motion is allowed is asked each time, so a changed
      // setting works at once.
      const lengths = barWidths(page.level.frame(performance.now() / 1000, !motionAllowed()));
      for (const [bar, stroke] of strokes.entries()) stroke.style.inlineSize = `${lengths[bar]}px`;
    }
    // The first drawing happens before the browser paints, so the bars never appear without a
    // width.
    drawBars();
    const drawing = setInterval(drawBars, FRAME_MS);
    return () => clearInterval(drawing);
  }, []);

  return (
    <span ref={bars} className={styles.bars}>
      {BARS.map((bar) => (
        <i key={bar} />
      ))}
    </span>
  );
}
