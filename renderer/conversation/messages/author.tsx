import type { ReactNode } from 'react';
import { formatTime } from '../../kit/formats/time.ts';
import styles from './author.module.css';
import { ThreadName } from './thread-name.tsx';

interface AuthorProps {
  /** Drawn 20 px wide: an `AgentMark` of size "sm", or a picture. */
  avatar: ReactNode;
  name: string;
  title?: string;
  /** The author is working. */
  live?: boolean;
  timestamp?: string;
  /** A few words after the time. */
  tag?: string;
  /** After that: a control, a badge. */
  children?: ReactNode;
  onOpen?: () => void;
}

/** The head of a turn. */
export function Author({ avatar, name, title, live, timestamp, tag, children, onOpen }: AuthorProps) {
  const who = (
    <>
      <span className={styles.avatar}>{avatar}</span>
      <span className={styles.name} title={title} data-live={(live && !onOpen) || undefined}>
        <ThreadName name={name} agent={name} title={title} />
      </span>
    </>
  );
  return (
    <div className={styles.author}>
      {onOpen ? (
        <button type="button" className={styles.who} onClick={() => onOpen()}>
          {who}
        </button>
      ) : (
        <span className={styles.who}>{who}</span>
      )}
      {timestamp && <time dateTime={timestamp}>{formatTime(timestamp)}</time>}
      {tag && <span className={styles.tag}>· {tag}</span>}
      {children}
    </div>
  );
}
