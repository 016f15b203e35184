/** What the window asks before it does something that can't be taken back. */
import { ConfirmSheet } from '../../kit/layers/confirm-sheet.tsx';
import { t } from '../../kit/translator.ts';
import type { DeletedThread } from '../state/shell-state.ts';
import type { Place } from './place.ts';

export function WindowSheets({ place: { state, actions } }: { place: Place }) {
  const { rerun, deleting } = state;
  return (
    <>
      {rerun && (
        <ConfirmSheet
          title={t('todos.unknown-confirm.title')}
          body={t('todos.unknown-confirm.message')}
          confirm={t('todos.unknown-confirm.confirm')}
          onConfirm={actions.confirmRerun}
          onCancel={actions.cancelRerun}
        />
      )}
      {deleting && (
        <ConfirmSheet
          title={t('app.delete-title', { title: deleting.title })}
          body={whatDeletingMeans(deleting)}
          confirm={t('common.delete')}
          onConfirm={() => actions.deleteThreads([deleting.sessionId])}
          onCancel={actions.cancelDelete}
        />
      )}
    </>
  );
}

function whatDeletingMeans({ continues, running }: DeletedThread): string {
  if (continues) return t('app.delete-continues');
  return running ? t('app.delete-running') : t('app.delete-body');
}
