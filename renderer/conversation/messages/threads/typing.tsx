/*
 * Draws the line of a thread at work: its name, which is a button where it can be opened, the time
 * since it started, and moving dots.
 */
import { formatElapsed } from '../../../../main/base/values/elapsed.ts';
import { instantOf } from '../../../../main/base/values/instants.ts';
import type { Who } from '../../../composer/recipients/who-is.ts';
import { useNow } from '../../../kit/page/use-now.ts';
import { t } from '../../../kit/translator.ts';
import { Dots } from '../dots.tsx';
import styles from './threads.module.css';
import { WhoLine } from './who-line.tsx';

/** A thread that is working on a message from here. */
export function Typing({ who, since, onOpen }: { who: Who; since?: string; onOpen?: () => void }) {
  const start = instantOf(since);
  // The clock is asked for only if there is a start to count from. `now` can be behind `start`:
  // 4000 against 5000 would give -1000, so the elapsed time below is held at 0 or more.
  const now = useNow(start !== undefined);
  const name = <WhoLine who={who} className={styles.name} />;
  return (
    <div className={styles.typing}>
      {onOpen ? (
        <button type="button" className={styles.who} title={who.name} onClick={() => onOpen()}>
          {name}
        </button>
      ) : (
        <span className={styles.who}>{name}</span>
      )}
      <span>{t('room.is-working')}</span>
      {start !== undefined && <time>{formatElapsed(Math.max(0, now - start))}</time>}
      <Dots />
    </div>
  );
}
