import { memo, useLayoutEffect, useMemo, useRef } from 'react';
import { Icon } from '../../kit/icons/icon.tsx';
import { ALL_MARKS, MENTION } from '../draft/pill-marks.ts';
import { runsOf } from '../looks/look-runs.ts';
import { LookSpan } from '../looks/look-span.tsx';
import { shownTest } from '../looks/shown-markers.ts';
import type { FieldDrawing } from './field-editor.ts';
import { type FieldLine, type LineRun, linesOf } from './field-lines.ts';
import styles from './inline-field.module.css';
import { type InlinePill, markOf } from './inline-pill.ts';

interface FieldContentProps extends FieldDrawing {
  hint?: string;
  onRemove: (pillId: string) => void;
}

export function FieldContent({ document, shown, hint, onRemove }: FieldContentProps) {
  const lines = useLines(document.text, shown);
  return (
    <div>
      {lines.map((line) => (
        <Line
          key={line.key}
          runs={line.runs}
          document={line.runs.some(isPill) ? document : undefined}
          hint={line === lines.at(-1) ? hint : undefined}
          onRemove={onRemove}
        />
      ))}
    </div>
  );
}

function useLines(text: string, shown: string): readonly FieldLine[] {
  const drawn = useRef<readonly FieldLine[]>([]);
  const lines = useMemo(
    () => linesOf(runsOf(text, shownTest(shown), ALL_MARKS), drawn.current),
    [text, shown],
  );
  useLayoutEffect(() => {
    drawn.current = lines;
  }, [lines]);
  return lines;
}

const isPill = ({ look }: LineRun) => look === 'apart';

interface LineProps extends Pick<FieldContentProps, 'hint' | 'onRemove'> {
  runs: readonly LineRun[];
  /** Only for a line with pills: it is another at every key. */
  document?: FieldDrawing['document'];
}

const Line = memo(function Line({ runs, document, hint, onRemove }: LineProps) {
  const last = runs.findLast(({ hidden }) => !hidden);
  // The caret needs something to stand on.
  const needsBreak = !last || isPill(last);
  return (
    <div className={styles.line} data-line data-hint={hint}>
      {runs.map((run, place) => {
        // biome-ignore lint/suspicious/noArrayIndexKey: by their offsets, each letter would rebuild all runs behind it
        if (!isPill(run)) return <LookSpan key={place} {...run} />;
        const pill = document?.pills.find(({ id }) => markOf(id) === run.text);
        if (!document || !pill) return null;
        const isMention = document.mentionIds.includes(pill.id);
        return <Pill key={pill.key} pill={pill} isMention={isMention} onRemove={onRemove} />;
      })}
      {needsBreak && <br />}
    </div>
  );
});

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
