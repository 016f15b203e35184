import { useState } from 'react';
import { ChangeCounts } from '../../conversation/changes/change-counts.tsx';
import type { TurnTotals, UndoOffer } from '../../conversation/changes/changed-files.ts';
import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { useStore } from '../../kit/data/store.ts';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { ConfirmSheet } from '../../kit/layers/confirm-sheet.tsx';
import { t } from '../../kit/translator.ts';
import { createTurnUndo, type UndoneTurn } from './turn-undo.ts';
import styles from './undo.module.css';
import { previewBody, previewTotal, undoBody } from './undo-words.ts';

/** Undoes the changes of one turn: another turn needs another key. */
export function UndoButton({ offer, ...turn }: UndoneTurn & { offer: UndoOffer }) {
  const { agents } = useApi();
  const [undo] = useState(() => createTurnUndo(agents, turn));
  const { sheet, busy, message } = useStore(undo.standing);
  const { later } = offer;
  const reach = later ? 'from-turn' : 'this-turn';
  const preview = sheet?.preview;
  const restoresNothing = preview && previewTotal(preview, 'restore') === 0;

  return (
    <>
      {message && !sheet && <InlineError>{message}</InlineError>}
      <Button size="small" disabled={busy} onClick={undo.ask}>
        {busy && !sheet ? t('agents.checking') : t(`agent.undo.${reach}`)}
      </Button>
      {sheet && (
        <ConfirmSheet
          title={t(`agent.undo.${reach}-ask`)}
          body={preview ? previewBody(preview, turn.provider) : undoBody(later?.messages ?? 0)}
          confirm={t(restoresNothing ? 'agent.close' : busy ? 'agent.undo.undoing' : 'agent.undo.confirm')}
          busy={busy}
          error={message}
          onConfirm={undo.confirm}
          onCancel={undo.cancel}
        >
          {!preview && (
            <dl className={styles.rows}>
              <UndoRow label={t('agent.undo.this-message')} {...offer.turn} />
              {later && (
                <UndoRow label={t('agent.undo.later-messages', { count: later.messages })} {...later} />
              )}
            </dl>
          )}
        </ConfirmSheet>
      )}
    </>
  );
}

function UndoRow({ label, files, added, removed }: TurnTotals & { label: string }) {
  return (
    <>
      <dt>{label}</dt>
      <dd>
        {t('agent.changes-pane.file-count', { count: files })} ·{' '}
        <ChangeCounts added={added} removed={removed} />
      </dd>
    </>
  );
}
