/** What a request would allow, exactly as it came: a command, a change or any text. A long one begins closed. */
import { useState } from 'react';
import { Button } from '../../kit/controls/button.tsx';
import { t } from '../../kit/translator.ts';
import styles from './request-detail.module.css';
import {
  CHANGE_ROWS,
  commandStart,
  detailStart,
  isLongCommand,
  isLongDetail,
  type LineChange,
  parseDiff,
} from './request-payload.ts';

interface RequestDetailProps {
  detail: string;
  /** It may be a change to one file. */
  diff?: boolean;
  command?: boolean;
}

export function RequestDetail({ detail, diff = false, command = false }: RequestDetailProps) {
  const [opened, setOpened] = useState(false);
  const change = diff ? parseDiff(detail) : undefined;
  const oneLine = command && !change;
  const isLong = oneLine ? isLongCommand(detail) : isLongDetail(detail);
  const closed = isLong && !opened;
  const start = oneLine ? commandStart : detailStart;
  const showAll = oneLine
    ? t('agent.request.show-full')
    : t('agent.request.show-all', { count: detail.split('\n').length });

  return (
    <div className={styles.detail}>
      <pre
        className={styles.payload}
        data-one-line={(oneLine && closed) || undefined}
        tabIndex={opened ? 0 : undefined}
      >
        {change ? (
          <ChangeLines change={change} shown={closed ? CHANGE_ROWS : undefined} />
        ) : closed ? (
          start(detail)
        ) : (
          detail
        )}
      </pre>
      {isLong && (
        <Button kind="link" size="small" aria-expanded={opened} onClick={() => setOpened(!opened)}>
          {opened ? t('agent.request.show-less') : showAll}
        </Button>
      )}
    </div>
  );
}

function ChangeLines({
  change: { path, rows },
  shown = rows.length,
}: {
  change: LineChange;
  shown?: number;
}) {
  return (
    <>
      <span className={styles.path}>{path}</span>
      {rows.slice(0, shown).map(({ added, text }, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a line of a change is nothing but its place
        <span key={place} className={added ? styles.added : styles.removed}>
          {added ? '+' : '−'} {text}
        </span>
      ))}
      {rows.length > shown && '…'}
    </>
  );
}
