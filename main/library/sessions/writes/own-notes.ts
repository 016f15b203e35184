/** What the user wrote during a meeting, and the summary that is made with it. */
import { t } from '../../../../catalogs/app-language.ts';
import type { SessionRecord } from '../../../conversation/events/session-record.ts';
import { summaryFileOf } from '../../files/session-files.ts';
import { announce, assertCurrent, type LibraryScope, orNothing } from '../../mirror/scope.ts';
import { changedRows, writeOptimistically } from '../../mirror/writes.ts';
import { withYourNotes } from '../../records/mapping/your-notes.ts';
import { refreshDetail } from '../session-detail.ts';
import { refreshSession, withState } from '../session-rows.ts';

/**
 * Saves the user's own notes. Each save carries the whole text, so a session's go out one at a time: an older one must
 * never land last.
 */
export async function editYourNotes(scope: LibraryScope, sessionId: string, text: string): Promise<void> {
  const { notesSaves, deps } = scope;
  const sent = orNothing(notesSaves.get(sessionId)?.sent).then(() => {
    assertCurrent(scope);
    return deps.api.putYourNotes(sessionId, text);
  });
  const save = { text, sent };
  const stopShowing = () => notesSaves.get(sessionId) === save && notesSaves.delete(sessionId);
  notesSaves.set(sessionId, save);
  announce(scope, { kind: 'sessions' });
  try {
    await sent;
  } catch (failure) {
    stopShowing();
    announce(scope, { kind: 'sessions', notice: t('errors.notes-save-failed') });
    throw failure;
  }
  // At once: later, the next save could be told first, or the application be closed.
  deps.onNotesSaved(sessionId, text);
  // A pull that began earlier may still bring the words from before.
  await orNothing(scope.detailSyncs.get(sessionId)?.done);
  assertCurrent(scope);
  stopShowing();
  keepSavedNotes(scope, sessionId, text);
  await orNothing(refreshSession(scope, sessionId));
  assertCurrent(scope);
  await orNothing(refreshDetail(scope, sessionId));
  announce(scope, { kind: 'sessions' });
}

/** Puts saved notes into the summary that is kept here. Without its version that counts as one to fetch again. */
function keepSavedNotes(scope: LibraryScope, sessionId: string, notes: string): void {
  const fileId = summaryFileOf(scope.sessions.get(sessionId));
  const kept = fileId === undefined ? undefined : scope.fileTexts.get(fileId);
  const text = kept && withYourNotes(kept.text, notes);
  if (fileId && text) scope.fileTexts.save([[fileId, { text, updated: kept.updated, used: kept.used }]]);
}

/** Fails with the save of the user's notes that is on its way: without them, there is nothing new to write. */
export async function updateNotesFromYourNotes(scope: LibraryScope, sessionId: string): Promise<void> {
  const { sessions, notesSaves, deps } = scope;
  await notesSaves.get(sessionId)?.sent;
  assertCurrent(scope);
  const pending = (row: SessionRecord) => withState(row, { summaryPending: true });
  await writeOptimistically(scope, sessions, {
    shown: changedRows(sessions, [sessionId], pending),
    send: () => deps.api.updateSummaryFromYourNotes(sessionId),
    settle() {
      const known = sessions.truth(sessionId);
      if (known) sessions.assume(pending(known));
    },
  });
  await orNothing(refreshSession(scope, sessionId));
  announce(scope, { kind: 'sessions' });
}
