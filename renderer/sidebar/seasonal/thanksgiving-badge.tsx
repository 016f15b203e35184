import './pumpkin-colors.css';
import { useStore } from '../../kit/data/store.ts';
import { BODY, LEAF, LOBES, STEM, STEM_WIDTH } from './solid-pumpkin.ts';
import { splashPlaying } from './splash-playing.ts';
import styles from './thanksgiving-badge.module.css';

/** The pumpkin on the corner of the profile's picture. */
export function ThanksgivingBadge() {
  if (useStore(splashPlaying)) return null;
  return (
    <span className={styles.badge} aria-hidden="true">
      <svg viewBox="0 0 16 16" width={14} height={14} aria-hidden="true">
        {LOBES.map(({ x, y, rx, ry }) => (
          <ellipse key={x} className={styles.lobe} cx={x} cy={y} rx={rx} ry={ry} />
        ))}
        <ellipse className={styles.body} cx={BODY.x} cy={BODY.y} rx={BODY.rx} ry={BODY.ry} />
        <path className={styles.stem} d={STEM} strokeWidth={STEM_WIDTH} strokeLinecap="round" fill="none" />
        <path className={styles.leaf} d={LEAF} />
      </svg>
    </span>
  );
}
