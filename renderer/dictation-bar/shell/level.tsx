import { useEffect, useRef } from 'react';
import { useBar } from '../bar.ts';
import styles from './level.module.css';
import { LEVEL_BARS, restingSprings, stepSprings, targetHeights } from './springs.ts';

const BARS = Array.from({ length: LEVEL_BARS }, (_, bar) => bar);

/** Live, it moves its bars itself on every frame: nothing is drawn again for a level. */
export function Level({ mode }: { mode: 'dots' | 'flat' | 'shim' | 'live' }) {
  const { latest } = useBar().core;
  const meter = useRef<HTMLSpanElement>(null);

  useEffect(() => {
    if (mode !== 'live') return;
    const bars = [...(meter.current?.querySelectorAll('span') ?? [])];
    let springs = restingSprings();
    let before = performance.now();
    let frame = requestAnimationFrame(function step(time) {
      springs = stepSprings(springs, targetHeights(latest().level, time / 1000), (time - before) / 1000);
      before = time;
      // Its height where the bar lies, its width where it stands.
      for (const [bar, { length }] of springs.entries())
        bars[bar]?.style.setProperty('block-size', `${length.toFixed(1)}px`);
      frame = requestAnimationFrame(step);
    });
    return () => {
      cancelAnimationFrame(frame);
      for (const bar of bars) bar.style.removeProperty('block-size');
    };
  }, [mode, latest]);

  return (
    <span ref={meter} className={styles.level} data-mode={mode} aria-hidden="true">
      {BARS.map((bar) => (
        <span key={bar} style={{ animationDelay: `${bar * -70}ms` }} />
      ))}
    </span>
  );
}

const PILL_BARS = [8, 12, 6, 13, 9, 11, 5];

/** The bars of the meeting's pill, as a still picture. */
export function StillLevel() {
  return (
    <span className={styles.level} aria-hidden="true">
      {PILL_BARS.map((blockSize) => (
        <span key={blockSize} style={{ blockSize }} />
      ))}
    </span>
  );
}
