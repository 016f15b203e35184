import { useState } from 'react';
import { ChangeCounts } from '../../conversation/changes/change-counts.tsx';
import type { TurnTotals, UndoOffer } from '../../conversation/changes/changed-files.ts';
import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { useStore } from '../../kit/data/store.ts';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { ConfirmSheet } from '../../kit/layers/confirm-sheet.tsx';
import { createTurnUndo, type UndoneTurn } from './turn-undo.ts';
import styles from './undo.module.css';
import { counted, previewBody, previewTotal, undoBody, undoLabel } from './undo-words.ts';

/** Undoes the changes of one turn: another turn needs another key. */
export function UndoButton({ offer, ...turn }: UndoneTurn & { offer: UndoOffer }) {
  const { agents } = useApi();
  const [undo] = useState(() => createTurnUndo(agents, turn));
  const { sheet, busy, message } = useStore(undo.standing);
  const { later } = offer;
  const label = undoLabel(offer);
  const preview = sheet?.preview;
  const restoresNothing = preview && previewTotal(preview, 'restore') === 0;

  return (
    <>
      {message && !sheet && <InlineError>{message}</InlineError>}
      <Button size="small" disabled={busy} onClick={undo.ask}>
        {busy && !sheet ? 'Checking…' : label}
      </Button>
      {sheet && (
        <ConfirmSheet
          title={`${label}?`}
          body={preview ? previewBody(preview, turn.provider) : undoBody(later?.messages ?? 0)}
          confirm={restoresNothing ? 'Close' : busy ? 'Undoing…' : 'Undo changes'}
          busy={busy}
          error={message}
          onConfirm={undo.confirm}
          onCancel={undo.cancel}
        >
          {!preview && (
            <dl className={styles.rows}>
              <UndoRow label="This message" {...offer.turn} />
              {later && <UndoRow label={counted(later.messages, 'later message')} {...later} />}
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
        {counted(files, 'file')} · <ChangeCounts added={added} removed={removed} />
      </dd>
    </>
  );
}
