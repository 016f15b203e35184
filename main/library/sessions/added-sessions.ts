/** What other services put into the list of sessions, or take out of it for a while. */
import { present } from '../../base/values/stored-values.ts';
import type { SessionRecord } from '../../conversation/events/session-record.ts';
import type { MeetingUploadRow } from '../library-operations.ts';
import { announce, type LibraryScope } from '../mirror/scope.ts';
import type { LibrarySession } from '../records/library-session.ts';
import { announceNames, isLocalOnly, remember } from './session-rows.ts';

export function add(scope: LibraryScope, session: SessionRecord, as?: string, beganAt?: number): void {
  if (as !== undefined && scope.sessions.held.has(as)) return;
  const shown = scope.sessions.get(session.id);
  if (shown && !isLocalOnly(shown)) {
    // Somebody wrote in a new thread before the answer to its start came.
    const isOvertaken = shown.hasEvents && session.hasEvents === false;
    if (isLocalOnly(session) || isOvertaken) return;
  }
  remember(scope, session, beganAt);
}

export function reconcileInitial(scope: LibraryScope, session: SessionRecord, expected: SessionRecord): void {
  const { sessions } = scope;
  if (sessions.truth(session.id) !== expected) return;
  if (sessions.held.has(session.id)) sessions.assume(session);
  else remember(scope, session);
}

export function hideSessions(scope: LibraryScope, sessionIds: readonly string[]): void {
  for (const id of sessionIds) scope.sessions.hold(id, undefined);
  announce(scope, { kind: 'sessions' });
}

/** Ends whichever hold is the newest. */
export function restoreSessions(scope: LibraryScope, sessionIds: readonly string[]): void {
  for (const id of sessionIds) {
    const entry = scope.sessions.held.get(id);
    if (entry) scope.sessions.release(id, entry.token);
  }
  announce(scope, { kind: 'sessions' });
  announceNames(scope);
}

export function setUpload(scope: LibraryScope, meetingId: string, upload?: MeetingUploadRow): void {
  if (upload) scope.uploads.set(meetingId, uploadRow(meetingId, upload));
  else scope.uploads.delete(meetingId);
  announce(scope, { kind: 'sessions' });
}

function uploadRow(meetingId: string, upload: MeetingUploadRow): LibrarySession {
  const { title, startedAt: createdAt, durationMillis, stage } = upload;
  return present({ id: `upload:${meetingId}`, title, createdAt, durationMillis, processing: { stage } });
}
