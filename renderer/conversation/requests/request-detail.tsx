/** What a request would allow, exactly as it came: a command, a change or any text. */
import { NamedBlanks, WholeText } from '../cards/whole-text.tsx';
import styles from './request-detail.module.css';
import { type LineChange, parseDiff } from './request-payload.ts';

interface RequestDetailProps {
  detail: string;
  /** It may be a change to one file. */
  diff?: boolean;
}

export function RequestDetail({ detail, diff = false }: RequestDetailProps) {
  const change = diff ? parseDiff(detail) : undefined;
  return <WholeText code>{change ? <ChangeLines change={change} /> : detail}</WholeText>;
}

function ChangeLines({ change: { path, rows } }: { change: LineChange }) {
  return (
    <>
      <span className={styles.path}>{path}</span>
      {rows.map(({ added, text }, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a line of a change is nothing but its place
        <span key={place} className={added ? styles.added : styles.removed}>
          {added ? '+' : '−'} <NamedBlanks text={text} />
        </span>
      ))}
    </>
  );
}
