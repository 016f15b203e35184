/*
 * Draws the line that stands in for a dictation's text when there is none to show. The row's kind
 * picks both the icon and the message, and the retry goes through the page's shared row actions.
 */
import type { DictationHistoryRow } from '../../main/dictation/dictation-history.ts';
import { Button } from '../kit/controls/button.tsx';
import { Icon } from '../kit/icons/icon.tsx';
import { t } from '../kit/translator.ts';
import { type RowKind, rowKind } from './dictation-words.ts';
import styles from './failure-line.module.css';
import type { RowActions } from './use-row-actions.tsx';

/**
 * The type demands a message for every kind but "text", so a new kind won't compile without one.
 */
const FAILURES: Record<Exclude<RowKind, 'text'>, string> = {
  offline: t('dictation.offline'),
  incomplete: t('dictation.incomplete'),
  failed: t('dictation.failed'),
};

interface FailureLineProps {
  row: DictationHistoryRow;
  actions: Pick<RowActions, 'run'>;
}

/** Why a dictation has no text, and the way to try once more while its sound is kept. */
export function FailureLine({ row, actions }: FailureLineProps) {
  const kind = rowKind(row);
  // This also narrows the kind to those that `FAILURES` has.
  if (kind === 'text') return null;
  return (
    <div className={styles.line} data-kind={kind}>
      <Icon name={kind === 'offline' ? 'cloudOff' : 'warning'} />
      <span>{FAILURES[kind]}</span>
      {row.hasAudio && (
        <Button size="small" onClick={() => actions.run(row, 'retry')}>
          {t('dictation.retry')}
        </Button>
      )}
    </div>
  );
}
