import type { ReactNode } from 'react';
import styles from './detail-page.module.css';
import { Toolbar } from './toolbar.tsx';

interface DetailPageProps {
  label: string;
  /** In the toolbar, as a rule a heading. */
  head?: ReactNode;
  actions: ReactNode;
  /** Stays in sight under all that scrolls. */
  foot?: ReactNode;
  children: ReactNode;
}

/** One thing in full, in a column no wider than one reads well. */
export function DetailPage({ label, head, actions, foot, children }: DetailPageProps) {
  return (
    <section className={styles.page} aria-label={label}>
      <Toolbar actions={actions}>{head}</Toolbar>
      <div className={styles.scroller}>
        <div className={styles.body}>{children}</div>
      </div>
      {foot}
    </section>
  );
}
