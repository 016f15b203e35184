/**
 * The library: the signed-in account's sessions, chats, to-dos, files and tags on this computer. It answers from its
 * own copy and refreshes that behind the answer, shows a change at once and gets it to the back end.
 *
 * Every operation is a function of the present sign-in's scope, and this is the table of them. To follow one, open
 * the file that it comes from; `mirror/` holds what they all stand on.
 */
import { activityCaptures } from './chats/chat-activity.ts';
import { getApproval, getAuthorization } from './chats/held-answers.ts';
import { setMainChat, syncMainChat } from './chats/main-chat.ts';
import { syncedTurnChat } from './chats/running-turn.ts';
import {
  getAgentConversation,
  lastAgentWorkspace,
  listAgentConversations,
  threadConversation,
} from './conversations/conversation-reads.ts';
import { setLiveRunning, setThreadRunning } from './conversations/thread-running.ts';
import {
  addThreadTurns,
  agentThreadOf,
  setThreadTurns,
  threadReplayOf,
  threadTurnsOf,
} from './conversations/thread-turns.ts';
import { applyLineMetadata, markEmptyEvents, rateReply } from './events/event-log.ts';
import { syncChat } from './events/event-sync.ts';
import { applyLiveFrame } from './events/live-frames.ts';
import { whileArriving } from './files/arriving-files.ts';
import { deleteFiles, renameFile } from './files/file-changes.ts';
import { getFile, getFileInfo, listFiles } from './files/file-reads.ts';
import type {
  AccountOperations,
  ConversationOperations,
  FileOperations,
  SessionOperations,
  SessionRowOperations,
  SyncOperations,
  TagOperations,
  TodoOperations,
} from './library-operations.ts';
import type { LibraryDependencies } from './mirror/library-dependencies.ts';
import { refreshList } from './mirror/list-sync.ts';
import { ownerId } from './mirror/scope.ts';
import { createScopes } from './mirror/scopes.ts';
import { syncAll } from './mirror/sync-all.ts';
import { gone } from './search/gone-references.ts';
import { search } from './search/search.ts';
import {
  add,
  hideSessions,
  reconcileInitial,
  restoreSessions,
  setUpload,
} from './sessions/added-sessions.ts';
import { dropSession } from './sessions/drop-session.ts';
import { markRead } from './sessions/read-cursors.ts';
import { prefetchDetails } from './sessions/session-detail.ts';
import {
  getSession,
  getTranscriptPage,
  listSessions,
  sessionAttachments,
  unreadAmong,
} from './sessions/session-reads.ts';
import { refreshSession } from './sessions/session-rows.ts';
import { deleteSessions, trackDeletions } from './sessions/writes/delete-sessions.ts';
import { editYourNotes, updateNotesFromYourNotes } from './sessions/writes/own-notes.ts';
import {
  detachSessions,
  renameSession,
  setAgentOptions,
  shareSession,
  stopSharing,
  trackOptions,
} from './sessions/writes/session-changes.ts';
import { transcribe } from './sessions/writes/transcribe.ts';
import { pinnedSessions } from './tags/item-tags.ts';
import { deleteTag, pinSessions, tagFiles, tagSessions } from './tags/tag-changes.ts';
import { getTodo, getTodoItself, listTodos } from './todos/todo-reads.ts';
import { askNorivaTodo, handingTodo } from './todos/writes/hand-over.ts';
import { dismissProposals, editProposal, startProposals } from './todos/writes/proposal-changes.ts';
import {
  createTodo,
  deleteTodo,
  markTodoSeen,
  placeTodos,
  sendTodoAgain,
  setTodoDone,
  setTodoOwner,
  updateTodo,
} from './todos/writes/todo-changes.ts';
import { landNewTodos, landTodoWrites } from './todos/writes/todo-sender.ts';

export interface Library
  extends SyncOperations,
    SessionRowOperations,
    SessionOperations,
    ConversationOperations,
    TodoOperations,
    TagOperations,
    FileOperations,
    AccountOperations {}

export function createLibrary(deps: LibraryDependencies): Library {
  const { direct, guarded, loaded } = createScopes(deps);

  return {
    sync: direct(refreshList),
    syncAll: direct(syncAll),
    syncChat: direct(syncChat),
    syncMainChat: direct(syncMainChat),
    prefetchDetails: direct(prefetchDetails),
    applyTurnFrame: direct(applyLiveFrame),

    add: direct(add),
    reconcileInitial: direct(reconcileInitial),
    forget: direct(dropSession),
    markEmptyEvents: direct(markEmptyEvents),
    hideSessions: direct(hideSessions),
    restoreSessions: direct(restoreSessions),
    setUpload: direct(setUpload),

    listSessions: guarded(listSessions),
    activityCaptures: guarded(activityCaptures),
    getSession: guarded(getSession),
    sessionAttachments: guarded(sessionAttachments),
    getTranscriptPage: guarded(getTranscriptPage),
    markRead: guarded(markRead),
    unreadAmong: guarded(unreadAmong),
    setMainChat: guarded(setMainChat),
    syncedTurnChat(taskId) {
      const scope = loaded();
      return scope && syncedTurnChat(scope, taskId);
    },
    ...trackDeletions(guarded(deleteSessions)),
    refreshSession: guarded(refreshSession),
    transcribe: guarded(transcribe),
    editYourNotes: guarded(editYourNotes),
    updateNotesFromYourNotes: guarded(updateNotesFromYourNotes),
    renameSession: guarded(renameSession),
    detachSessions: guarded(detachSessions),
    shareSession: guarded(shareSession),
    stopSharing: guarded(stopSharing),
    rateReply: guarded(rateReply),
    applyLineMetadata: guarded(applyLineMetadata),

    listAgentConversations: guarded(listAgentConversations),
    getAgentConversation: guarded(getAgentConversation),
    agentThreadOf: guarded(agentThreadOf),
    setThreadTurns: guarded(setThreadTurns),
    addThreadTurns: guarded(addThreadTurns),
    threadTurnsOf: guarded(threadTurnsOf),
    threadReplayOf: guarded(threadReplayOf),
    setLiveRunning: guarded(setLiveRunning),
    setThreadRunning: guarded(setThreadRunning),
    threadConversation: guarded(threadConversation),
    lastAgentWorkspace: guarded(lastAgentWorkspace),
    ...trackOptions(guarded(setAgentOptions)),
    getApproval: guarded(getApproval),
    getAuthorization: guarded(getAuthorization),

    listTodos: guarded(listTodos),
    getTodo: guarded(getTodo),
    getTodoItself: guarded(getTodoItself),
    createTodo: guarded(createTodo),
    setTodoDone: guarded(setTodoDone),
    updateTodo: guarded(updateTodo),
    deleteTodo: guarded(deleteTodo),
    setTodoOwner: guarded(setTodoOwner),
    sendTodoAgain: guarded(sendTodoAgain),
    markTodoSeen: guarded(markTodoSeen),
    placeTodos: direct(placeTodos),
    landNewTodos: direct(landNewTodos),
    landTodoWrites: guarded(landTodoWrites),
    askNorivaTodo: guarded(askNorivaTodo),
    handingTodo: direct(handingTodo),
    startProposals: guarded(startProposals),
    editProposal: guarded(editProposal),
    dismissProposals: guarded(dismissProposals),

    tagSessions: guarded(tagSessions),
    tagFiles: guarded(tagFiles),
    deleteTag: guarded(deleteTag),
    pinSessions: guarded(pinSessions),
    pinnedSessions: guarded(pinnedSessions),

    listFiles: guarded(listFiles),
    getFileInfo: guarded(getFileInfo),
    getFile: guarded(getFile),
    renameFile: guarded(renameFile),
    deleteFiles: guarded(deleteFiles),
    whileArriving: direct(whileArriving),

    accountId: guarded(ownerId),
    gone: guarded(gone),
    search: guarded(search),
  };
}
