import { memo, useState } from 'react';
import { t } from '../../kit/translator.ts';
import styles from './hunk.module.css';
import type { DiffHunk, DiffLine } from './parse-diff.ts';

const HUNK_FOLD_LINES = 24;
const HUNK_SHOWN_LINES = 12;

export const Hunk = memo(function Hunk({ hunk: { head, lines } }: { hunk: DiffHunk }) {
  const [isUnfolded, setUnfolded] = useState(false);
  const shown = isUnfolded || lines.length <= HUNK_FOLD_LINES ? lines : lines.slice(0, HUNK_SHOWN_LINES);
  return (
    <div className={styles.hunk} style={{ containIntrinsicBlockSize: `auto ${shown.length + 1}lh` }}>
      {head && <div className={styles.head}>{head}</div>}
      {shown.map(Line)}
      {shown !== lines && (
        <button type="button" className={styles.more} onClick={() => setUnfolded(true)}>
          {t('agent.changes-pane.more-lines', { count: lines.length - shown.length })}
        </button>
      )}
    </div>
  );
});

const ELEMENTS = { add: 'ins', del: 'del', ctx: 'span' } as const;

/** Numbers and sign are drawn by the stylesheet, so that what is copied from here is code. */
function Line({ kind, old, new: now, text }: DiffLine, place: number) {
  const Text = ELEMENTS[kind];
  return (
    <div key={place} className={styles.line} data-kind={kind} data-old={old} data-new={now}>
      <Text>{text}</Text>
    </div>
  );
}
