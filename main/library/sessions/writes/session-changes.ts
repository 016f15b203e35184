/** Changes of a session's row. Each shows at once and goes out behind the earlier ones. */
import { t } from '../../../../catalogs/app-language.ts';
import { isStatus, QuarroApiError } from '../../../account/back-end/quarro-api-error.ts';
import type { SessionShare } from '../../../account/back-end/sessions.ts';
import type { AgentOptions } from '../../../agents/messages/plan-record.ts';
import { recordOf } from '../../../base/values/stored-values.ts';
import { readSession, type SessionRecord } from '../../../conversation/events/session-record.ts';
import { agentOf } from '../../../conversation/threads/agent-info.ts';
import type { Library } from '../../library.ts';
import { LibraryError } from '../../library-error.ts';
import type { LibraryScope } from '../../mirror/scope.ts';
import { changedRows, writeOptimistically } from '../../mirror/writes.ts';
import type { SessionSharePatch } from '../../records/session-share.ts';
import { isNewer, noteChange, wasDroppedSince, withState } from '../session-rows.ts';
import { trackWork } from './track-work.ts';

export function renameSession(scope: LibraryScope, sessionId: string, title: string): Promise<void> {
  const { sessions, deps } = scope;
  const beganAt = deps.monotonic();
  return writeOptimistically(scope, sessions, {
    shown: changedRows(sessions, [sessionId], (row) => ({ ...row, title })),
    send: () => deps.api.renameSession(sessionId, title),
    settle(answer) {
      if (wasDroppedSince(scope, sessionId, beganAt)) return;
      const renamed = readSession(answer);
      const known = sessions.truth(sessionId);
      // A pull has overtaken the answer: its row holds this title or a later one, and won't come again.
      if (!renamed || (known && isNewer(known, renamed))) return;
      noteChange(scope, renamed);
      sessions.save([known ? { ...known, title: renamed.title } : renamed]);
    },
  });
}

/** Keeps what the back end took, and fails afterwards when it refused any. */
export function detachSessions(scope: LibraryScope, sessionIds: readonly string[]): Promise<void> {
  const { sessions, deps } = scope;
  const beganAt = deps.monotonic();
  const detached = (row: SessionRecord) => withState(row, { detached: true });
  return writeOptimistically(scope, sessions, {
    shown: changedRows(sessions, sessionIds, detached),
    send: () => Promise.allSettled(sessionIds.map((id) => deps.api.detachSession(id))),
    settle(answers) {
      const rows = answers.flatMap(
        (answer) => (answer.status === 'fulfilled' && readSession(answer.value)) || [],
      );
      for (const row of rows) noteChange(scope, row);
      sessions.save(
        rows
          .filter(({ id }) => !wasDroppedSince(scope, id, beganAt))
          .map((row) => {
            const known = sessions.truth(row.id);
            return known && isNewer(known, row) ? detached(known) : row;
          }),
      );
      if (rows.length < answers.length) throw new Error('Some threads could not be detached.');
    },
  });
}

export function shareSession(
  scope: LibraryScope,
  sessionId: string,
  patch: SessionSharePatch,
): Promise<SessionShare> {
  const sharing = (row: SessionRecord, { transcript, audio }: SessionSharePatch) => {
    const share = recordOf(row.state?.share);
    return withState(row, {
      share: { ...share, transcript: transcript ?? share.transcript, audio: audio ?? share.audio },
    });
  };
  return writeOptimistically(scope, scope.sessions, {
    shown: changedRows(scope.sessions, [sessionId], (row) => sharing(row, patch)),
    send: () => scope.deps.api.shareSession(sessionId, patch).catch(explainShareRefusal),
    settle(share) {
      saveChanged(scope, sessionId, (row) => sharing(row, share));
      return share;
    },
  });
}

export function stopSharing(scope: LibraryScope, sessionId: string): Promise<void> {
  const unshared = (row: SessionRecord) => withState(row, { share: undefined });
  return writeOptimistically(scope, scope.sessions, {
    shown: changedRows(scope.sessions, [sessionId], unshared),
    send: () => scope.deps.api.stopSharing(sessionId).catch(explainShareRefusal),
    settle: () => saveChanged(scope, sessionId, unshared),
  });
}

function explainShareRefusal(failure: unknown): never {
  if (isStatus(failure, 403)) throw new LibraryError(t('errors.share-owner-only'));
  if (failure instanceof QuarroApiError && failure.code === 'AUDIO_NOT_OFFERED') {
    throw new LibraryError(t('errors.share-audio-unavailable'));
  }
  throw failure;
}

export function setAgentOptions(scope: LibraryScope, sessionId: string, change: AgentOptions): Promise<void> {
  const choosing = (options: AgentOptions) => (row: SessionRecord) =>
    agentOf(row) ? withState(row, { agent: { ...recordOf(row.state?.agent), ...options } }) : row;
  return writeOptimistically(scope, scope.sessions, {
    shown: changedRows(scope.sessions, [sessionId], choosing(change)),
    send: () => scope.deps.api.patchAgentConversation(sessionId, change),
    settle: ({ model, effort }) => saveChanged(scope, sessionId, choosing({ model, effort })),
  });
}

/** A message that is written after a choice waits for it: its turn would begin with the model before. */
export function trackOptions(
  choose: Library['setAgentOptions'],
): Pick<Library, 'setAgentOptions' | 'agentOptionsSet'> {
  const { begin, ended } = trackWork();
  return {
    setAgentOptions: (sessionId, change) => begin([sessionId], choose(sessionId, change)),
    agentOptionsSet: ended,
  };
}

/** Saves answers that tell only of what they changed. */
function saveChanged(
  { sessions }: LibraryScope,
  sessionId: string,
  change: (row: SessionRecord) => SessionRecord,
): void {
  const known = sessions.truth(sessionId);
  if (known) sessions.save([change(known)]);
}
