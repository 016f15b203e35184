import { Icon } from '../icons/icon.tsx';
import styles from './live-ring.module.css';

/** A meeting is being noted just now. */
export function LiveRing({ still = false }: { still?: boolean }) {
  return still ? (
    <Icon name="norivaRing" className={styles.ring} />
  ) : (
    <Icon name="norivaGradient" className={`${styles.ring} ${styles.live}`} />
  );
}
