import { isRecord, present, recordOf } from '../../base/values/stored-values.ts';
import { compareTexts } from '../../base/values/text.ts';
import type { HeldApproval, HeldAuthorization } from '../../chat/chat-send.ts';
import { REPLY_FEEDBACK_REASONS, type ReplyRating } from '../../conversation/events/reply-rating.ts';
import type { ActivityCapture } from '../../library/records/activity-capture.ts';
import { dayStatsOf } from '../../library/records/day-stats.ts';
import { SESSION_KINDS } from '../../library/records/library-session.ts';
import type { SearchHit } from '../../library/records/search-hit.ts';
import type { SessionSharePatch } from '../../library/records/session-share.ts';
import { TAG_KINDS } from '../../library/records/tags.ts';
import { MAX_LIVE_NOTES_BYTES } from '../../live/notes/notes-limit.ts';
import { isFileName } from '../checks/files.ts';
import { proposalEdit, proposalRev, proposalRows } from '../checks/proposals.ts';
import {
  askConfirm,
  newTodoFields,
  referencesOf,
  tagChange,
  tagName,
  title,
  todoOwnerChoice,
  todoPatch,
  todoStates,
} from '../checks/todos.ts';
import {
  boundedString,
  fail,
  fieldsOf,
  flag,
  instant,
  oneOf,
  optional,
  orNull,
  record,
  shortText,
  trimmed,
  uuid,
  uuids,
} from '../checks/values.ts';
import { type Handlers, handle, type Later, type ServiceOf } from '../handler.ts';
import { MAX_DELETE, MAX_SEARCH, MAX_TAG_ITEMS } from '../limits.ts';
import { byContent, changesOf } from '../list-changes.ts';
import type { IpcInvoke } from '../tables/requests.ts';
import type { DictationService } from './dictation.ts';
import { type Onboarding, started, ticked } from './learn.ts';

type Library = typeof IpcInvoke.library;
type Operations = ServiceOf<Library>;

export interface LibraryService
  extends Omit<Operations, 'transcribeSession' | 'activityDays' | `${string}Changes`> {
  transcribe: Operations['transcribeSession'];
  /** The cards of a chat, with what this computer already holds for them. */
  getApproval: (chatId: string, eventId: string, functionCallId: string) => Later<HeldApproval | undefined>;
  getAuthorization: (chatId: string, eventId: string, app: string) => Later<HeldAuthorization | undefined>;
}

export interface LibraryDeps {
  library: LibraryService;
  dictation: Pick<DictationService, 'activity'> & { history: Pick<DictationService['history'], 'search'> };
  learn: Onboarding;
}

export function libraryHandlers({ library, dictation, learn }: LibraryDeps): Handlers<Library> {
  async function search(query: string): Promise<SearchHit[]> {
    const hits = await library.search(query);
    return [...hits, ...(await dictation.history.search(query))].sort(newestFirst);
  }

  async function activityCaptures(includeRemoved: boolean): Promise<ActivityCapture[]> {
    return [...(await library.activityCaptures({ includeRemoved })), ...dictation.activity()];
  }

  return {
    listSessions: handle((kind) => library.listSessions(oneOf(kind, SESSION_KINDS, 'session kind'))),
    activityCaptures: handle((options) =>
      activityCaptures(flag(isRecord(options) ? options.includeRemoved : undefined, 'options')),
    ),
    activityDays: handle(async () => [...dayStatsOf(await activityCaptures(true))]),
    getSession: handle((id) => library.getSession(uuid(id))),
    sessionAttachments: handle((id) => library.sessionAttachments(uuid(id))),
    getTranscriptPage: handle((id, cursor) =>
      library.getTranscriptPage(uuid(id), boundedString(cursor, 128, 'cursor')),
    ),
    markRead: handle((id, through) => library.markRead(uuid(id), instant(through, 'reply time'))),
    deleteSessions: handle((ids) => library.deleteSessions(uuids(ids, MAX_DELETE))),
    renameSession: handle((id, name) => library.renameSession(uuid(id), title(name))),
    shareSession: handle((id, change) => library.shareSession(uuid(id), sessionSharePatch(change))),
    stopSharing: handle((id) => library.stopSharing(uuid(id))),
    transcribeSession: handle((id) => library.transcribe(uuid(id))),
    editYourNotes: handle((id, text) =>
      library.editYourNotes(uuid(id), shortText(text, MAX_LIVE_NOTES_BYTES, 'notes')),
    ),
    updateNotesFromYourNotes: handle((id) => library.updateNotesFromYourNotes(uuid(id))),
    refreshSession: handle((id) => library.refreshSession(uuid(id))),
    pinSessions: handle((ids, given) => {
      const pinned = flag(given, 'pin');
      return library.pinSessions(uuids(ids, MAX_TAG_ITEMS), pinned);
    }),
    detachSessions: handle((ids) => library.detachSessions(uuids(ids, MAX_TAG_ITEMS))),
    setMainChat: handle((chat, ifMainChat) =>
      library.setMainChat(chat === 'new' ? chat : uuid(chat), optional(ifMainChat, uuid)),
    ),
    rateReply: handle((id, taskId, rating) =>
      library.rateReply(uuid(id), boundedString(taskId, 128, 'task'), orNull(replyRating)(rating)),
    ),
    search: handle((query) => search(boundedString(query, MAX_SEARCH, 'search query').trim())),

    listTodos: handle((states, sessionId) =>
      library.listTodos(todoStates(states), optional(sessionId, uuid)),
    ),
    getTodo: handle((id) => library.getTodo(uuid(id))),
    getTodoItself: handle((id) => library.getTodoItself(uuid(id))),
    setTodoDone: handle((id, given) => {
      const done = flag(given, 'state');
      return library.setTodoDone(uuid(id), done);
    }),
    updateTodo: handle((id, change) => library.updateTodo(uuid(id), todoPatch(change))),
    deleteTodo: handle((id) => library.deleteTodo(uuid(id))),
    setTodoOwner: handle((id, choice) => library.setTodoOwner(uuid(id), todoOwnerChoice(choice))),
    sendTodoAgain: handle((id) => library.sendTodoAgain(uuid(id))),
    markTodoSeen: handle((id) => library.markTodoSeen(uuid(id))),
    createTodo: handle((name, fields) => library.createTodo(title(name), optional(fields, newTodoFields))),
    askNorivaTodo: handle((id, confirmation) =>
      ticked(learn, 'todo', library.askNorivaTodo(uuid(id), askConfirm(confirmation)), started),
    ),
    startProposals: handle((rows) =>
      ticked(
        learn,
        'todo',
        library.startProposals(proposalRows(rows)),
        (answer) => answer.started.length > 0,
      ),
    ),
    dismissProposals: handle((cardEventId, ids) =>
      library.dismissProposals(
        uuid(cardEventId),
        optional(ids, (given) => uuids(given, 50)),
      ),
    ),
    editProposal: handle((id, rev, edit) =>
      library.editProposal(uuid(id), proposalRev(rev), proposalEdit(edit)),
    ),

    tagSessions: handle((ids, change) => library.tagSessions(uuids(ids, MAX_TAG_ITEMS), tagChange(change))),
    tagFiles: handle((ids, change) => library.tagFiles(uuids(ids, MAX_TAG_ITEMS), tagChange(change))),
    deleteTag: handle((kind, name) => library.deleteTag(oneOf(kind, TAG_KINDS, 'kind'), tagName(name))),
    renameFile: handle((id, given) => {
      const fileId = uuid(id);
      const name = trimmed(given);
      return isFileName(name) ? library.renameFile(fileId, name) : 'invalid-name';
    }),
    deleteFiles: handle((ids) => library.deleteFiles(uuids(ids, MAX_DELETE))),
    listFiles: handle(() => library.listFiles()),
    recordingChanges: changesOf(() => library.listSessions('recording')),
    chatChanges: changesOf(() => library.listSessions('chat')),
    fileChanges: changesOf(() => library.listFiles()),
    todoChanges: changesOf(() => library.listTodos(['open', 'working', 'waiting', 'done']), byContent),
    gone: handle((references) => library.gone(referencesOf(references))),
    getFile: handle((id) => library.getFile(uuid(id))),
  };
}

/** The times are ISO texts, which sort as texts. */
function newestFirst(one: Partial<SearchHit>, other: Partial<SearchHit>): number {
  return compareTexts(other.createdAt ?? '', one.createdAt ?? '');
}

function sessionSharePatch(value: unknown = {}): SessionSharePatch {
  const shared = (on: unknown) => flag(on, 'share');
  return fieldsOf<SessionSharePatch>(record(value, 'share'), { transcript: shared, audio: shared }, 'share');
}

function replyRating(value: unknown): ReplyRating {
  const { rating, reason, comment: given, allowReview } = recordOf(value);
  if (rating === 'up') {
    const saysMore = [reason, given, allowReview].some((detail) => detail !== undefined);
    return saysMore ? fail('rating') : { rating };
  }
  if (rating !== 'down') return fail('rating');
  const comment = trimmed(given);
  return present<ReplyRating>({
    rating,
    allowReview: optional(allowReview, (may) => flag(may, 'rating')),
    reason: optional(reason, (why) => oneOf(why, REPLY_FEEDBACK_REASONS, 'reason')),
    comment: comment === '' ? undefined : optional(comment, (words) => boundedString(words, 1000, 'comment')),
  });
}
