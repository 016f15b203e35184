import type { ReplyRating } from '../../conversation/events/reply-rating.ts';
import type { ItemReference } from '../../conversation/message/item-reference.ts';
import type { ActivityCapture } from '../../library/records/activity-capture.ts';
import type { DayStat } from '../../library/records/day-stats.ts';
import type { LibraryChat } from '../../library/records/library-chat.ts';
import type {
  DeletedCount,
  LibraryFile,
  LibraryFileContent,
  RenameFileOutcome,
} from '../../library/records/library-file.ts';
import type { LibrarySession, SessionKind } from '../../library/records/library-session.ts';
import type { MainChatOutcome } from '../../library/records/main-chat.ts';
import type { SearchHit } from '../../library/records/search-hit.ts';
import type { SessionAttachments, SessionDetail } from '../../library/records/session-detail.ts';
import type { SessionShareLink, SessionSharePatch } from '../../library/records/session-share.ts';
import type { TagChange, TagKind, TagOutcome } from '../../library/records/tags.ts';
import type {
  AskedTodo,
  LibraryTodo,
  NewTodoFields,
  RunConfirmation,
  TodoDetail,
  TodoPatch,
  TodoState,
} from '../../library/todos/todo.ts';
import type { OwnerChoice } from '../../library/todos/todo-owner.ts';
import type { ProposalEdit, ProposalRow, ProposalsStarted } from '../../library/todos/todo-proposals.ts';
import type { TranscriptPage } from '../../library/transcript/transcript-turn.ts';
import type { PackedChanges } from '../rows-crossing.ts';
import { request } from './operation.ts';

/**
 * The four change requests for lists accept a missing edition, which is how a page that holds
 * nothing yet asks, and still count 1. `activityDays` answers with key and day pairs, which `new
 * Map(...)` takes as they are. In `rateReply` the rating may be null but not left out.
 * `editProposal` needs the `rev` that the page holds as well as the edit. `dismissProposals` works
 * with the card's event id alone and answers with a list of strings. `listSessions` returns
 * `LibraryChat` rows for either kind, whereas `recordingChanges` uses `LibrarySession`.
 */
export const library = {
  /** Recordings have none of the fields that only chats have. */
  listSessions: request<(kind: SessionKind) => LibraryChat[]>(1),
  activityCaptures: request<(options: { includeRemoved: boolean }) => ActivityCapture[]>(1),
  /** The same, added up by day: over the years they become tens of thousands. Recordings count also without their sound. */
  activityDays: request<() => [key: number, day: DayStat][]>(0),
  getSession: request<(sessionId: string) => SessionDetail>(1),
  sessionAttachments: request<(sessionId: string) => SessionAttachments>(1),
  getTranscriptPage: request<(sessionId: string, cursor: string) => TranscriptPage>(2),
  markRead: request<(sessionId: string, through: string) => void>(2),
  deleteSessions: request<(sessionIds: string[]) => DeletedCount & { gone: string[] }>(1),
  renameSession: request<(sessionId: string, title: string) => void>(2),
  shareSession: request<(sessionId: string, change: SessionSharePatch) => SessionShareLink>(2),
  stopSharing: request<(sessionId: string) => void>(1),
  transcribeSession: request<(sessionId: string) => void>(1),
  editYourNotes: request<(sessionId: string, text: string) => void>(2),
  updateNotesFromYourNotes: request<(sessionId: string) => void>(1),
  refreshSession: request<(sessionId: string) => void>(1),
  pinSessions: request<(sessionIds: string[], pinned: boolean) => void>(2),
  detachSessions: request<(sessionIds: string[]) => void>(1),
  /** "new" makes a chat first. With `ifMainChat`, nothing changes unless that is still the main chat. */
  setMainChat: request<(sessionId: string, ifMainChat?: string) => MainChatOutcome>(2),
  rateReply: request<(sessionId: string, taskId: string, rating: ReplyRating | null) => void>(3),
  search: request<(query: string) => SearchHit[]>(1),

  listTodos: request<(states: TodoState[], sourceSessionId?: string) => LibraryTodo[]>(2),
  getTodo: request<(todoId: string) => TodoDetail>(1),
  /** Without the lines that it came from, for which `getTodo` may have to ask the back end. */
  getTodoItself: request<(todoId: string) => TodoDetail>(1),
  setTodoDone: request<(todoId: string, done: boolean) => void>(2),
  updateTodo: request<(todoId: string, change: TodoPatch) => void>(2),
  deleteTodo: request<(todoId: string) => void>(1),
  setTodoOwner: request<(todoId: string, choice: OwnerChoice) => void>(2),
  sendTodoAgain: request<(todoId: string) => void>(1),
  markTodoSeen: request<(todoId: string) => void>(1),
  createTodo: request<(title: string, fields?: NewTodoFields) => string>(2),
  askNorivaTodo: request<(todoId: string, confirmation?: RunConfirmation) => AskedTodo>(2),
  startProposals: request<(rows: ProposalRow[]) => ProposalsStarted>(1),
  dismissProposals: request<(cardEventId: string, proposalIds?: string[]) => string[]>(2),
  editProposal: request<(todoId: string, rev: number, edit: ProposalEdit) => number>(3),

  tagSessions: request<(sessionIds: string[], change: TagChange) => TagOutcome>(2),
  tagFiles: request<(fileIds: string[], change: TagChange) => TagOutcome>(2),
  deleteTag: request<(kind: TagKind, name: string) => void>(2),
  renameFile: request<(fileId: string, name: string) => RenameFileOutcome>(2),
  deleteFiles: request<(fileIds: string[]) => DeletedCount>(1),
  listFiles: request<() => LibraryFile[]>(0),
  /** Whole lists, as far as they differ from the edition that the page has. */
  recordingChanges: request<(edition?: number) => PackedChanges<LibrarySession>>(1),
  chatChanges: request<(edition?: number) => PackedChanges<LibraryChat>>(1),
  fileChanges: request<(edition?: number) => PackedChanges<LibraryFile>>(1),
  /** All but the dismissed ones. */
  todoChanges: request<(edition?: number) => PackedChanges<LibraryTodo>>(1),
  gone: request<(references: ItemReference[]) => ItemReference[]>(1),
  getFile: request<(fileId: string) => LibraryFileContent>(1),
};
