import type { MouseEvent } from 'react';
import type { DictationHistoryRow } from '../../../main/dictation/dictation-history.ts';
import type { Anchor } from '../../../main/shell/windows/window-records.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { GridCell, GridRow } from '../../kit/lists/grid-parts.tsx';
import { t } from '../../kit/translator.ts';
import { rowKind, rowTime } from '../dictation-words.ts';
import { FailureLine } from '../failure-line.tsx';
import { RowButton } from '../row-button.tsx';
import type { RowActions } from '../use-row-actions.tsx';
import styles from './history-row.module.css';

interface HistoryRowProps {
  row: DictationHistoryRow;
  /** It is the one that the page shows. */
  on: boolean;
  menuOpen: boolean;
  onSelect: (event: MouseEvent) => void;
  actions: Pick<RowActions, 'run' | 'show'>;
}

export function HistoryRow({ row, on, menuOpen, onSelect, actions }: HistoryRowProps) {
  const kind = rowKind(row);
  const openMenu = (anchor?: Anchor) => actions.show(row, anchor);
  return (
    <GridRow
      className={styles.row}
      aria-selected={on}
      data-row-id={row.id}
      data-menu-open={menuOpen || undefined}
      onClick={(event) => {
        if (!isOnButton(event.target)) onSelect(event);
      }}
      onKeyDown={(event) => {
        if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return;
        event.preventDefault();
        event.currentTarget.click();
      }}
      onContextMenu={(event) => {
        event.preventDefault();
        openMenu();
      }}
    >
      <GridCell className={styles.what}>
        {kind === 'text' ? <p className={styles.text}>{row.text}</p> : <FailureLine {...{ row, actions }} />}
        <span className={styles.time}>
          <Icon name="clock" />
          {rowTime(row)}
        </span>
      </GridCell>
      {kind === 'text' && (
        <GridCell className={styles.tools}>
          <RowButton icon="copy" label={t('dictation.copy')} onClick={() => actions.run(row, 'copy')} />
          <RowButton icon="menuDots" label={t('dictation.more')} opens="menu" onClick={openMenu} />
        </GridCell>
      )}
    </GridRow>
  );
}

function isOnButton(target: EventTarget): boolean {
  return target instanceof Element && target.closest('button') !== null;
}
