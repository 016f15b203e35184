import type { ReactNode } from 'react';
import styles from './shell.module.css';
import type { ShellState } from './shell-state.ts';

interface ShellProps {
  state: ShellState;
  /** On a side dock. */
  isStanding: boolean;
  isArmed: boolean;
  children: ReactNode;
}

/** The one element that the bar is. It takes the size of what it holds, and so grows from one shape into the next. */
export function Shell({ state, isStanding, isArmed, children }: ShellProps) {
  // A line of text can't be read on end.
  const isOnEnd = isStanding && state !== 'countdown';
  return (
    <div className={styles.shell} data-state={state} data-armed={isArmed || undefined}>
      <div
        key={`${state} ${isOnEnd}`}
        ref={fitShell}
        className={styles.content}
        data-on-end={isOnEnd || undefined}
      >
        {children}
      </div>
    </div>
  );
}

function fitShell(content: HTMLDivElement): () => void {
  const observer = new ResizeObserver(() => {
    content.parentElement?.style.setProperty('width', `${content.offsetWidth}px`);
    content.parentElement?.style.setProperty('height', `${content.offsetHeight}px`);
  });
  observer.observe(content);
  return () => observer.disconnect();
}
