import { Dot } from '../../kit/feedback/dot.tsx';
import styles from './connectors.module.css';

/** The account no longer lets the product AI in. */
export function NeedsReconnecting({ children }: { children: string }) {
  return (
    <span className={styles.needs}>
      <Dot tone="warning" />
      {children}
    </span>
  );
}
