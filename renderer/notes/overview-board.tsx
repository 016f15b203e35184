import { useMemo } from 'react';
import {
  type OverviewCount,
  overviewStatsFor,
  type StatusRow,
  statusRowFor,
} from '../kit/notes/overview-board.ts';
import styles from './overview-board.module.css';

/** What a meeting followed, each with how it stands. */
export function OverviewBoard({ text }: { text: string }) {
  const { counts, rows } = useMemo(() => boardOf(text), [text]);
  return (
    <div className={styles.board}>
      {counts && (
        <dl className={styles.counts}>
          {counts.map(({ count, label }, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two counts may read alike
            <div key={place}>
              <dt>{label}</dt>
              <dd>{count}</dd>
            </div>
          ))}
        </dl>
      )}
      {rows.length > 0 && (
        <ul className={styles.rows}>
          {rows.map(({ tone, name, status, body }, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two rows may read alike
            <li key={place}>
              <div className={styles.head}>
                <strong>{name}</strong>
                {tone && (
                  <span className={styles.status} data-tone={tone}>
                    {status}
                  </span>
                )}
              </div>
              {body && <p>{body}</p>}
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}

function boardOf(text: string): { counts: OverviewCount[] | null; rows: StatusRow[] } {
  const blocks = text.split(/\n{2,}/).map((block) => block.trim());
  const counts = overviewStatsFor(blocks[0] ?? '');
  const rows = blocks.slice(counts ? 1 : 0).flatMap((block) => statusRowFor(block) ?? []);
  return { counts, rows };
}
