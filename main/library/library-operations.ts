/**
 * Everything that can be asked of the library. Most operations are guarded: they fail only with a `LibraryError`,
 * whose words a page can show. Those marked "direct" are for other services and let failures through as they are.
 */
import type { AgentOptions } from '../agents/messages/plan-record.ts';
import type { AgentConversation } from '../agents/threads/agent-conversation.ts';
import type { StoredRecord } from '../base/values/stored-values.ts';
import type { HeldApproval, HeldAuthorization } from '../chat/chat-send.ts';
import type { LocalTurn } from '../conversation/events/local-turns.ts';
import type { ReplyRating } from '../conversation/events/reply-rating.ts';
import type { SessionRecord } from '../conversation/events/session-record.ts';
import type { TurnFrame } from '../conversation/events/turn-frames.ts';
import type { ItemReference } from '../conversation/message/item-reference.ts';
import type { ConversationProvider } from '../conversation/threads/agent-providers.ts';
import type { AgentConversationRow } from '../conversation/threads/conversation-row.ts';
import type { TovraConversation } from '../conversation/threads/tovra.ts';
import type {
  AgentThread,
  RunningReport,
  ThreadRef,
  ThreadTurns,
  TurnPosition,
} from './conversations/agent-thread.ts';
import type { ActivityCapture } from './records/activity-capture.ts';
import type { LibraryChat } from './records/library-chat.ts';
import type {
  DeletedCount,
  LibraryFile,
  LibraryFileContent,
  RenameFileOutcome,
} from './records/library-file.ts';
import type { ReadState, SessionKind } from './records/library-session.ts';
import type { MainChatOutcome } from './records/main-chat.ts';
import type { SearchHit } from './records/search-hit.ts';
import type { SessionAttachments, SessionDetail } from './records/session-detail.ts';
import type { SessionShareLink, SessionSharePatch } from './records/session-share.ts';
import type { TagChange, TagKind, TagOutcome } from './records/tags.ts';
import type {
  AskedTodo,
  LibraryTodo,
  NewTodoFields,
  RunConfirmation,
  TodoDetail,
  TodoPatch,
  TodoPlace,
  TodoState,
} from './todos/todo.ts';
import type { OwnerChoice } from './todos/todo-owner.ts';
import type { ProposalEdit, ProposalRow, ProposalsStarted } from './todos/todo-proposals.ts';
import type { TranscriptPage } from './transcript/transcript-turn.ts';

export const LIST_KINDS = ['sessions', 'todos', 'files', 'tags'] as const;
export type ListKind = (typeof LIST_KINDS)[number];

/** A meeting's recording on its way to the back end. */
export interface MeetingUploadRow {
  title: string;
  /** ISO time. */
  startedAt: string;
  durationMillis?: number;
  stage: 'uploading' | 'upload_failed';
}

/** An event as the back end has it after a change. */
export interface ChangedEvent {
  eventId: string;
  customMetadata: StoredRecord;
  eventUpdateTime: string;
}

/** "waiting": some of the writes are still kept, for want of a connection. */
export type TodoLanding = 'landed' | 'waiting' | 'refused';

/** All direct. */
export interface SyncOperations {
  /** Ends with a pull of the list that began after the call. */
  sync: (kind: ListKind) => Promise<void>;
  /** Pulls everything and sends what waits. A part that fails is logged. */
  syncAll: () => Promise<void>;
  /** Pulls a held or followed log; without an id, every followed one. `written` asks for a pull of its own. */
  syncChat: (sessionId?: string, written?: boolean) => Promise<void>;
  /** Takes the main chat that the account names; with the main chat's own id, also makes one where none is. */
  syncMainChat: (sessionId?: string) => Promise<void>;
  prefetchDetails: () => Promise<void>;
  applyTurnFrame: (frame: TurnFrame) => Promise<void>;
}

/** For services that make or fetch sessions themselves. All direct. */
export interface SessionRowOperations {
  /** Nothing is added while the row `as` is being changed or deleted. `beganAt`: `performance.now()` at the fetch. */
  add: (session: SessionRecord, as?: string, beganAt?: number) => Promise<void>;
  /** Replaces the very row that was added, and no later one. */
  reconcileInitial: (session: SessionRecord, expected: SessionRecord) => Promise<void>;
  forget: (sessionId: string) => Promise<void>;
  /** A conversation that has just been made is known to have no events. */
  markEmptyEvents: (sessionId: string) => Promise<void>;
  hideSessions: (sessionIds: readonly string[]) => Promise<void>;
  restoreSessions: (sessionIds: readonly string[]) => Promise<void>;
  setUpload: (meetingId: string, upload?: MeetingUploadRow) => Promise<void>;
  /** Ends when no delete of the session runs. Never fails. */
  deletion: (sessionId: string) => Promise<void>;
}

export interface SessionOperations {
  /** Recordings have none of the fields that only chats have. */
  listSessions: (kind: SessionKind) => Promise<LibraryChat[]>;
  activityCaptures: (options: { includeRemoved: boolean }) => Promise<ActivityCapture[]>;
  getSession: (sessionId: string) => Promise<SessionDetail>;
  sessionAttachments: (sessionId: string) => Promise<SessionAttachments>;
  getTranscriptPage: (sessionId: string, cursor: string) => Promise<TranscriptPage>;
  markRead: (sessionId: string, through: string) => Promise<void>;
  unreadAmong: (sessionIds: readonly string[]) => Promise<string[]>;
  /** "new" makes a chat first. With `ifMainChat`, nothing changes unless that is still the main chat. */
  setMainChat: (target: string, ifMainChat?: string) => Promise<MainChatOutcome>;
  /** The chat in which the product AI works on this task, as far as is known without waiting. */
  syncedTurnChat: (taskId: string) => string | undefined;
  deleteSessions: (sessionIds: readonly string[]) => Promise<DeletedCount & { gone: string[] }>;
  refreshSession: (sessionId: string) => Promise<void>;
  transcribe: (sessionId: string) => Promise<void>;
  editYourNotes: (sessionId: string, text: string) => Promise<void>;
  updateNotesFromYourNotes: (sessionId: string) => Promise<void>;
  renameSession: (sessionId: string, title: string) => Promise<void>;
  detachSessions: (sessionIds: readonly string[]) => Promise<void>;
  shareSession: (sessionId: string, patch: SessionSharePatch) => Promise<SessionShareLink>;
  stopSharing: (sessionId: string) => Promise<void>;
  rateReply: (sessionId: string, taskId: string, rating?: ReplyRating | null) => Promise<void>;
  applyLineMetadata: (sessionId: string, lines: readonly ChangedEvent[]) => Promise<void>;
}

export interface ConversationOperations {
  listAgentConversations: () => Promise<AgentConversationRow[]>;
  getAgentConversation: (
    sessionId: string,
  ) => Promise<AgentConversation | (TovraConversation & ReadState) | undefined>;
  agentThreadOf: (sessionId: string) => Promise<AgentThread | undefined>;
  setThreadTurns: (
    thread: ThreadRef,
    turns: readonly LocalTurn[],
    sessionId?: string,
    bounds?: TurnPosition,
  ) => Promise<void>;
  addThreadTurns: (thread: ThreadRef, turns: readonly LocalTurn[], sessionId?: string) => Promise<void>;
  threadTurnsOf: (thread: ThreadRef) => Promise<readonly LocalTurn[] | undefined>;
  threadReplayOf: (thread: ThreadRef) => Promise<ThreadTurns | undefined>;
  /** What the back end says of a turn in the agent's own application. */
  setLiveRunning: (sessionId: string, running?: RunningReport) => Promise<void>;
  /** What this computer's daemon says of it, which counts for more until the time given. */
  setThreadRunning: (
    thread: ThreadRef,
    running: RunningReport | undefined,
    sessionId: string | undefined,
    until: number,
  ) => Promise<void>;
  /** A thread that no conversation continues yet, as one. */
  threadConversation: (thread: ThreadRef) => Promise<AgentConversation>;
  lastAgentWorkspace: (deviceId?: string) => Promise<string | undefined>;
  setAgentOptions: (sessionId: string, change: AgentOptions) => Promise<void>;
  /** Ends when no such choice is on its way any more. */
  agentOptionsSet: (sessionId: string) => Promise<void>;
  getApproval: (chatId: string, eventId: string, functionCallId: string) => Promise<HeldApproval | undefined>;
  getAuthorization: (chatId: string, eventId: string, app: string) => Promise<HeldAuthorization | undefined>;
}

export interface TodoOperations {
  listTodos: (states: readonly TodoState[], sourceSessionId?: string) => Promise<LibraryTodo[]>;
  getTodo: (todoId: string) => Promise<TodoDetail>;
  getTodoItself: (todoId: string) => Promise<TodoDetail>;
  /** Gives the new to-do's id. */
  createTodo: (title: string, fields?: NewTodoFields) => Promise<string>;
  setTodoDone: (todoId: string, done: boolean) => Promise<void>;
  updateTodo: (todoId: string, patch: TodoPatch) => Promise<void>;
  deleteTodo: (todoId: string) => Promise<void>;
  setTodoOwner: (todoId: string, choice: OwnerChoice) => Promise<void>;
  /** What the back end has refused of it: the new to-do itself, or a note. */
  sendTodoAgain: (todoId: string) => Promise<void>;
  markTodoSeen: (todoId: string) => Promise<void>;
  /** Shows an order that the back end has been told already. Direct. */
  placeTodos: (items: readonly TodoPlace[]) => Promise<void>;
  /** Direct. */
  landNewTodos: (todoIds: readonly string[]) => Promise<void>;
  landTodoWrites: (todoId: string) => Promise<TodoLanding>;
  askNorivaTodo: (todoId: string, confirm?: RunConfirmation) => Promise<AskedTodo>;
  /** Shows the to-do as queued for the agent while `start` hands it over. Direct. */
  handingTodo: <Started>(
    todoId: string,
    agent: ConversationProvider,
    start: () => Promise<Started>,
  ) => Promise<Started>;
  startProposals: (rows: ProposalRow[]) => Promise<ProposalsStarted>;
  /** Gives the proposal's new revision. */
  editProposal: (todoId: string, rev: number, edit: ProposalEdit) => Promise<number>;
  dismissProposals: (cardEventId: string, proposalIds?: string[]) => Promise<string[]>;
}

export interface TagOperations {
  tagSessions: (sessionIds: readonly string[], change: TagChange) => Promise<TagOutcome>;
  tagFiles: (fileIds: readonly string[], change: TagChange) => Promise<TagOutcome>;
  deleteTag: (kind: TagKind, name: string) => Promise<void>;
  pinSessions: (sessionIds: readonly string[], pinned: boolean) => Promise<void>;
  pinnedSessions: (sessionIds: readonly string[]) => Promise<Set<string>>;
}

export interface FileOperations {
  listFiles: () => Promise<LibraryFile[]>;
  getFileInfo: (fileId: string) => Promise<LibraryFile>;
  getFile: (fileId: string) => Promise<LibraryFileContent>;
  renameFile: (fileId: string, name: string) => Promise<RenameFileOutcome>;
  deleteFiles: (fileIds: readonly string[]) => Promise<DeletedCount>;
  /** `send` brings a new file's bytes. Of one that breaks off no record stays, be it after a restart. */
  whileArriving: (fileId: string, send: () => Promise<void>) => Promise<void>;
}

export interface AccountOperations {
  accountId: () => Promise<string>;
  /** Those of the references whose item the account no longer has. */
  gone: (references: readonly ItemReference[]) => Promise<ItemReference[]>;
  search: (query: string) => Promise<SearchHit[]>;
}
