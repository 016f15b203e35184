/** What pages read of recordings. Chats are passed on to their own readers. */
import { t } from '../../../catalogs/app-language.ts';
import { numberOf, present, recordOf, unlessEmpty } from '../../base/values/stored-values.ts';
import type { SessionRecord } from '../../conversation/events/session-record.ts';
import { listChats } from '../chats/chat-list.ts';
import { readChat } from '../chats/chat-read.ts';
import { mainChatKnown } from '../chats/main-chat.ts';
import { builtTranscript } from '../events/built-transcript.ts';
import { isLogHeld } from '../events/event-log.ts';
import { attachmentsOf, notesOf } from '../files/session-files.ts';
import { LibraryError } from '../library-error.ts';
import { listingRows } from '../listed-rows.ts';
import { serve, serveAtOnce } from '../mirror/list-sync.ts';
import { newestFirst } from '../mirror/newest-first.ts';
import { assertCurrent, type LibraryScope, mapInSlices, ownerId } from '../mirror/scope.ts';
import type { TagRecord } from '../mirror/stored-records.ts';
import type { LibraryChat } from '../records/library-chat.ts';
import type { LibrarySession, SessionKind } from '../records/library-session.ts';
import { mapSession } from '../records/mapping/map-session.ts';
import type { RecordingDetail, SessionAttachments, SessionDetail } from '../records/session-detail.ts';
import { pinnedFirst, tagKey } from '../tags/item-tags.ts';
import { page, pageBefore } from '../transcript/transcript-pages.ts';
import type { TranscriptPage } from '../transcript/transcript-turn.ts';
import { hasUnreadReply } from './read-cursors.ts';
import { readDetail, refreshDetail } from './session-detail.ts';

export async function listSessions(scope: LibraryScope, kind: SessionKind): Promise<LibraryChat[]> {
  await Promise.all([serve(scope, 'sessions'), kind === 'chat' && mainChatKnown(scope)]);
  await serveAtOnce(scope, 'tags');
  if (kind === 'chat') return listChats(scope);
  const rows = [...scope.sessions.items().values()].filter(({ sessionType }) => sessionType === kind);
  const inOrder = newestFirst(rows, ({ createTime }) => createTime);
  const listed = await mapInSlices(scope, inOrder, (row) =>
    listedSession(row, scope.tags.get(tagKey('session', row.id))),
  );
  return [...scope.uploads.values(), ...pinnedFirst(listed)];
}

const listedSession = listingRows((row: SessionRecord, tagged: TagRecord | undefined): LibrarySession => {
  const session = mapSession(row, tagged && unlessEmpty(tagged.tags));
  return tagged?.pinnedAt ? { ...session, pinned: true } : session;
});

export async function unreadAmong(scope: LibraryScope, sessionIds: readonly string[]): Promise<string[]> {
  await serve(scope, 'sessions');
  return sessionIds.filter((id) => hasUnreadReply(scope, id));
}

export async function getSession(scope: LibraryScope, sessionId: string): Promise<SessionDetail> {
  const known = scope.sessions.get(sessionId);
  if (known?.sessionType === 'chat') return readChat(scope, known);
  const [owner] = await Promise.all([ownerId(scope), scope.files.load(), scope.fileTexts.load()]);
  const session = await readDetail(scope, sessionId, () => scope.sessions.get(sessionId));
  if (!session) throw new LibraryError(t('errors.gone'));
  return session.sessionType === 'chat' ? readChat(scope, session) : localDetail(scope, session, owner);
}

async function localDetail(
  scope: LibraryScope,
  session: SessionRecord,
  owner: string,
): Promise<RecordingDetail> {
  const { rows, revision } = await builtTranscript(scope, session.id, owner);
  const { files, deleting } = attachmentsOf(scope, session.id, owner);
  return present({
    session: mapSession(session),
    notes: notesOf(scope, session),
    attachments: files,
    attachmentsDeleting: deleting,
    transcript: page(rows, 0, revision),
    audioFileId: firstAudioOf(session),
  });
}

/** The earliest that has a length. */
function firstAudioOf({ state }: SessionRecord): string | undefined {
  const numberIn = (profile: unknown, field: string) => numberOf(recordOf(profile)[field]) ?? 0;
  return Object.entries(recordOf(state?.audioProfiles))
    .sort(([, one], [, other]) => numberIn(one, 'startTime') - numberIn(other, 'startTime'))
    .find(([, profile]) => numberIn(profile, 'durationMillis') > 0)?.[0];
}

export async function sessionAttachments(
  scope: LibraryScope,
  sessionId: string,
): Promise<SessionAttachments> {
  await serve(scope, 'files');
  return attachmentsOf(scope, sessionId, await ownerId(scope));
}

/** A chat is read backwards from its end, anything else from its beginning. */
export async function getTranscriptPage(
  scope: LibraryScope,
  sessionId: string,
  cursor: string,
): Promise<TranscriptPage> {
  if (!/^\d{1,9}$/.test(cursor)) throw new LibraryError(t('errors.load-more'));
  if (!isLogHeld(scope, sessionId)) await refreshDetail(scope, sessionId);
  const owner = await ownerId(scope);
  assertCurrent(scope);
  const { isChat, rows, revision } = await builtTranscript(scope, sessionId, owner);
  return (isChat ? pageBefore : page)(rows, Number(cursor), revision);
}
