import { memo, useMemo } from 'react';
import { Icon } from '../../kit/icons/icon.tsx';
import { ALL_MARKS, isMark, MENTION } from '../draft/pill-marks.ts';
import { runsOf } from '../looks/look-runs.ts';
import { LookSpan } from '../looks/look-span.tsx';
import { shownTest } from '../looks/shown-markers.ts';
import type { FieldDrawing } from './field-editor.ts';
import styles from './inline-field.module.css';
import { type InlinePill, markOf } from './inline-pill.ts';

interface FieldContentProps extends FieldDrawing {
  hint?: string;
  onRemove: (pillId: string) => void;
}

export function FieldContent({
  document: { text, pills, mentionIds },
  shown,
  hint,
  onRemove,
}: FieldContentProps) {
  const runs = useMemo(() => runsOf(text, shownTest(shown), ALL_MARKS), [text, shown]);
  const byMark = new Map(pills.map((pill) => [markOf(pill.id), pill]));
  const endsWithPill = isMark(text.at(-1));
  // The caret needs a line to stand on.
  const needsLastLine = text === '' || text.endsWith('\n') || endsWithPill;

  return (
    <div className={styles.content} data-hint={hint}>
      {runs.map((run, place) => {
        if (run.look !== 'apart') {
          // biome-ignore lint/suspicious/noArrayIndexKey: by their offsets, each letter would rebuild all runs behind it
          return <LookSpan key={place} text={run.text} look={run.look} hidden={run.hidden} />;
        }
        const pill = byMark.get(run.text);
        return (
          pill && (
            <Pill key={pill.key} pill={pill} isMention={mentionIds.includes(pill.id)} onRemove={onRemove} />
          )
        );
      })}
      {needsLastLine && <br />}
    </div>
  );
}

interface PillProps extends Pick<FieldContentProps, 'onRemove'> {
  pill: InlinePill;
  isMention: boolean;
}

const Pill = memo(function Pill({
  pill: { id, label, content, removeLabel },
  isMention,
  onRemove,
}: PillProps) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: it stands in a line of text, where a field set can't
    <span
      className={styles.pill}
      role="group"
      aria-label={label}
      data-pill={isMention ? 'mention' : 'item'}
      data-id={id === MENTION ? undefined : id}
      contentEditable={false}
    >
      <span className={styles.face}>
        {content}
        {removeLabel && (
          <button
            type="button"
            className={styles.remove}
            aria-label={removeLabel}
            tabIndex={-1}
            onMouseDown={(event) => event.preventDefault()}
            onClick={() => onRemove(id)}
          >
            <Icon name="close" />
          </button>
        )}
      </span>
    </span>
  );
});
