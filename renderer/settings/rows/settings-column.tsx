import { type ReactNode, useLayoutEffect, useRef } from 'react';
import styles from './settings-column.module.css';

interface SettingsColumnProps {
  /** What is open below the page. It begins at its top, and the page is found again where it was left. */
  below?: string;
  children: ReactNode;
}

/** What a page of the settings is written in: one column that scrolls under the page's title. */
export function SettingsColumn({ below, children }: SettingsColumnProps) {
  const scroller = useRef<HTMLDivElement>(null);
  const left = useRef(0);
  const last = useRef(below);

  useLayoutEffect(() => {
    const pane = scroller.current;
    if (!pane) return;
    // What a page brings into view as it opens stays there.
    if (last.current !== below) pane.scrollTop = below === undefined ? left.current : 0;
    last.current = below;
    if (below !== undefined) return;
    const remember = () => {
      left.current = pane.scrollTop;
    };
    pane.addEventListener('scroll', remember, { passive: true });
    return () => pane.removeEventListener('scroll', remember);
  }, [below]);

  return (
    <div ref={scroller} className={styles.scroller}>
      <div className={styles.column}>{children}</div>
    </div>
  );
}
