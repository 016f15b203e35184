/*
 * Draws the day groups as one grid, each with its label above its rows. It keeps no state: the
 * selected row and the one whose menu is open are found by comparing ids, while clicks and keys
 * are passed on to the selection.
 */
import type { RefObject } from 'react';
import type { DictationHistoryRow } from '../../../main/dictation/dictation-history.ts';
import { GridGroup } from '../../kit/lists/grid-parts.tsx';
import rowStyles from '../../kit/lists/rows.module.css';
import type { useListSelection } from '../../kit/lists/use-list-selection.ts';
import { t } from '../../kit/translator.ts';
import type { DayGroup } from '../dictation-words.ts';
import type { RowActions } from '../use-row-actions.tsx';
import styles from './dictation-rows.module.css';
import { HistoryRow } from './history-row.tsx';

interface DictationRowsProps {
  listRef: RefObject<HTMLDivElement | null>;
  groups: readonly DayGroup[];
  selectedId: string | undefined;
  selection: Pick<ReturnType<typeof useListSelection>, 'click' | 'onKeyDown'>;
  actions: RowActions;
}

/** The rows hold buttons, so the list is a grid to assistive technology. */
export function DictationRows({ listRef, groups, selectedId, selection, actions }: DictationRowsProps) {
  // Also handed straight to `map` below, which is why it takes the dictation as its first argument
  // and ignores the rest.
  const row = (shown: DictationHistoryRow) => (
    <HistoryRow
      key={shown.id}
      row={shown}
      on={shown.id === selectedId}
      menuOpen={shown.id === actions.menuFor}
      onSelect={(event) => selection.click(event, shown.id)}
      actions={actions}
    />
  );
  // Key presses bubble up from the rows to the one handler here. The -1 lets scripts focus the
  // grid while keeping the grid itself out of the tab order.
  return (
    // biome-ignore lint/a11y/useSemanticElements: a table would bring its own layout
    <div
      ref={listRef}
      className={`${rowStyles.rows} ${styles.list}`}
      role="grid"
      aria-label={t('dictation.title')}
      tabIndex={-1}
      onKeyDown={selection.onKeyDown}
    >
      {groups.map(({ key, label, rows }) => (
        <GridGroup key={key} aria-label={label}>
          <div className={styles.day}>{label}</div>
          {rows.map(row)}
        </GridGroup>
      ))}
    </div>
  );
}
