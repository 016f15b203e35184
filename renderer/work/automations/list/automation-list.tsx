/*
 * Draws the automations as a listbox of buttons, with a fold below it for those that have ended.
 * It keeps no state: the rows, the marked one and whether the fold is open come from outside, and
 * clicks and keys go to the selection. Each button carries its task's id in data-row-id, by which
 * its element can be found through the list's ref.
 */
import type { RefObject } from 'react';
import type { AutomationTask } from '../../../../main/agents/automations/automation.ts';
import { Button } from '../../../kit/controls/button.tsx';
import { Dot } from '../../../kit/feedback/dot.tsx';
import { Icon } from '../../../kit/icons/icon.tsx';
import rowStyles from '../../../kit/lists/rows.module.css';
import type { useListSelection } from '../../../kit/lists/use-list-selection.ts';
import { useProposalsOn } from '../../../kit/status/proposals.ts';
import { t } from '../../../kit/translator.ts';
import { isEnded, isMade } from '../automation-records.ts';
import { describeTask } from '../automation-words.ts';
import styles from './automation-list.module.css';

interface AutomationListProps {
  /**
   * Stays attached while there are no rows, since the listbox is then hidden rather than left out.
   */
  listRef: RefObject<HTMLDivElement | null>;
  /** Those that have ended come last, and only while they are shown. */
  rows: readonly AutomationTask[];
  /**
   * The row to mark as selected. Undefined leaves them all unmarked.
   */
  shownId: string | undefined;
  selection: Pick<ReturnType<typeof useListSelection>, 'click' | 'onKeyDown'>;
  ended: EndedRowProps;
}

export function AutomationList({ listRef, rows, shownId, selection, ended }: AutomationListProps) {
  // With proposals off, the unread mark of a task is passed over and no dot is drawn.
  const showsUnread = useProposalsOn();
  // The data attributes fall back to undefined because React would write false out as "false", and
  // a style that asks whether the attribute is there would still match. A task that isMade turns
  // down keeps its row, but the button is disabled.
  return (
    <div className={styles.scroller}>
      <div
        ref={listRef}
        hidden={rows.length === 0}
        className={`${rowStyles.rows} ${styles.list}`}
        role="listbox"
        aria-label={t('automations.title')}
        onKeyDown={selection.onKeyDown}
      >
        {rows.map((task) => (
          <button
            key={task.id}
            type="button"
            className={styles.row}
            role="option"
            aria-selected={task.id === shownId}
            data-row-id={task.id}
            data-resting={task.status !== 'active' || undefined}
            data-ended={isEnded(task) || undefined}
            disabled={!isMade(task)}
            onClick={(event) => selection.click(event, task.id)}
          >
            <strong title={task.title}>{task.title}</strong>
            <small>{describeTask(task)}</small>
            {showsUnread && task.unread && (
              <span className={styles.unread} role="img" aria-label={t('work.new-reply')}>
                <Dot tone="accent" />
              </span>
            )}
          </button>
        ))}
      </div>
      {ended.count > 0 && <EndedRow {...ended} />}
    </div>
  );
}

interface EndedRowProps {
  /**
   * Counts the ended ones also while the fold is closed and rows leaves them out.
   */
  count: number;
  isOpen: boolean;
  onToggle: () => void;
  onClear: () => void;
}

/**
 * Clearing is offered only while the fold is open, when the rows it concerns are on show.
 */
function EndedRow({ count, isOpen, onToggle, onClear }: EndedRowProps) {
  return (
    <div className={styles.ended}>
      <button type="button" className={styles.fold} aria-expanded={isOpen} onClick={onToggle}>
        <Icon name={isOpen ? 'chevronDown' : 'chevronRight'} />
        {t('automations.ended', { count })}
      </button>
      {isOpen && (
        <Button kind="quiet" size="small" onClick={onClear}>
          {t('automations.clear')}
        </Button>
      )}
    </div>
  );
}
