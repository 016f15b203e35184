import type { CSSProperties } from 'react';
import picture from './ring.svg';
import styles from './ring-thumb.module.css';

/** The smart ring, seen close, in a round window of the given size in pixels. */
export function RingThumb({ size }: { size: number }) {
  const place: CSSProperties = {
    width: (53 / 32) * size,
    height: (40 / 32) * size,
    left: size / 2 - (26.5 / 32) * size,
    top: size / 2 - (21.96 / 32) * size,
  };
  return (
    <span className={styles.thumb} style={{ width: size, height: size }} aria-hidden="true">
      <img src={picture} alt="" draggable={false} style={place} />
    </span>
  );
}
