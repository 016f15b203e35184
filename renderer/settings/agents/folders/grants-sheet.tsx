/*
 * Lists the grants of one folder, each with a button that stops it or a mark that it is stopped.
 * The rows come from the fixed grants, while the set of stopped ids in all is live and chooses
 * between button and mark. A press marks the row at once; if the stop fails, the id leaves the
 * set, the button comes back and the problem shows below the rows.
 */
import { useEffect, useRef } from 'react';
import type { StandingGrant } from '../../../../main/agents/daemon/core-status.ts';
import { Button } from '../../../kit/controls/button.tsx';
import { InlineError } from '../../../kit/feedback/inline-error.tsx';
import { Icon } from '../../../kit/icons/icon.tsx';
import { FormSheet } from '../../../kit/layers/form-sheet.tsx';
import { SheetButtons } from '../../../kit/layers/sheet.tsx';
import { t } from '../../../kit/translator.ts';
import { Row, RowButton } from '../../rows/row.tsx';
import { Rows } from '../../rows/section.tsx';
import { grantSheetLine } from './grant-words.ts';
import styles from './grants-sheet.module.css';
import type { Grants } from './use-grants.ts';

interface GrantsSheetProps {
  label: string;
  /** As they were when the sheet opened: none goes or comes under the pointer. */
  grants: readonly StandingGrant[];
  /**
   * The live side of the grants: the words for titles, what has been stopped by now, and the way
   * to stop one.
   */
  all: Grants;
  /** The page's own is out of sight while the sheet is open. */
  problem?: string;
  onClose: () => void;
}

export function GrantsSheet({ label, grants, all, problem, onClose }: GrantsSheetProps) {
  const done = useRef<HTMLButtonElement>(null);
  // Runs on mount only, so stopping a grant later doesn't pull the focus back here. Without
  // preventScroll a long list would scroll down to this last button.
  useEffect(() => done.current?.focus({ preventScroll: true }), []);
  return (
    <FormSheet
      title={t('agents.grants.sheet.title', { folder: label })}
      subtitle={t('agents.grants.sheet.subtitle')}
      close={onClose}
    >
      <Rows>
        {grants.map((grant) => (
          <Row key={grant.id} title={grantSheetLine(grant, all.titleOf)}>
            {all.stopped.has(grant.id) ? (
              <span className={styles.stopped} role="status">
                <Icon name="check" />
                {t('agent.turn.stopped')}
              </span>
            ) : (
              <RowButton onClick={() => all.stop(grant.id)}>{t('agent.stop')}</RowButton>
            )}
          </Row>
        ))}
      </Rows>
      {problem && <InlineError>{problem}</InlineError>}
      <SheetButtons>
        <Button ref={done} kind="primary" onClick={onClose}>
          {t('share.done')}
        </Button>
      </SheetButtons>
    </FormSheet>
  );
}
