/** Conversations with the agents on the user's computers, and with Tovra. */
import type { ConversationTools, ToolSwitch } from '../../agents/messages/agent-tools.ts';
import type { ReviewTargets } from '../../agents/messages/change-undo.ts';
import { type StoredRecord, unlessEmpty } from '../../base/values/stored-values.ts';
import type { ReviewTarget } from '../../conversation/events/review-target.ts';
import type { MessageComposition } from '../../conversation/message/composition.ts';
import type { HandedSource, HandedTodo } from '../../conversation/message/handed-context.ts';
import { get, given, nothing, patch, post, put, whole } from './operation.ts';

/** These wait for the agent's computer to answer. */
const REVIEW_TARGETS_TIMEOUT_MS = 15_000;
/**
 * Used both for listing the tools and for switching one, as either call gives back the
 * conversation's tools.
 */
const TOOLS_TIMEOUT_MS = 25_000;
/**
 * Covers the preview as well as the undo itself.
 */
const UNDO_TIMEOUT_MS = 45_000;

/**
 * Becomes the request body as it stands, so the names here are the names on the wire and a renamed
 * field changes the request. Only `provider` is required.
 */
export interface NewAgentConversation {
  provider: string;
  /** None while this computer isn't one of the account's. */
  deviceId?: string;
  workspaceId?: string;
  /** Lets the back end choose a folder, for a to-do or for none. */
  chooseFolder?: { todoId?: string };
  /** A repeated create with the same id, or for the same thread, gives the conversation of the first. */
  clientRequestId?: string;
  /**
   * Like `clientRequestId`, this makes a repeated create harmless: the same thread leads to the
   * conversation that already exists.
   */
  providerThreadId?: string;
  id?: string;
  todo?: HandedTodo;
  todoId?: string;
  title?: string;
  /**
   * Typed as unknown because it is passed on without being looked into here; the same goes for
   * `source`.
   */
  parent?: unknown;
  parentThreadId?: string;
  source?: unknown;
  /** Milliseconds. */
  startedAt?: number;
}

/**
 * `messageBody` picks these fields by name. A field added here alone compiles but is not sent, so
 * add it there too.
 */
export interface AgentMessage {
  /** A repeated send with the same id is one message. */
  clientMessageId: string;
  text: string;
  /**
   * Missing and empty mean the same, since `messageBody` starts from an empty list when there is
   * none.
   */
  attachmentIds?: string[];
  /** Goes into the turn that is running. */
  interject?: boolean;
  brief?: unknown;
  replyTo?: { messageId: string };
  sourceSessionId?: string;
  /** The back end knows its title. */
  todo?: { id: string; title?: string };
  thread?: unknown;
  sources?: HandedSource[];
  composition?: MessageComposition;
  mode?: string;
}

/**
 * The parts travel separately: `name` goes into the query, `bytes` and `mimeType` form the file,
 * and `timeoutMs` is a setting of the request.
 */
export interface AgentAttachment {
  name: string;
  mimeType: string;
  bytes: Uint8Array;
  /** For a line that may need longer than usual. */
  timeoutMs?: number;
}

/**
 * Sent whole as the body, while the conversation to move is named in the path. The answer carries
 * a `sessionId` of its own, so go on with that one rather than with the id passed in.
 */
export interface FolderMove {
  workspaceId: string;
  clientMessageId: string;
  text: string;
  deviceLocale: string;
}

/**
 * Each entry joins a verb and path, a function that turns the caller's arguments into the parts of
 * a request, and a reader for the answer. The keys under `path` must match the names in braces:
 * `setAgentTool('a/b', 'skill', '../x y?', true)` asks for
 * `/agents/desktop/conversations/a%2Fb/tools/skill/..%2Fx%20y%3F`. Set `deduped` only where the
 * back end recognises a repeat, as it does a message by its `clientMessageId`; on another write a
 * second sending could act twice.
 */
export const agentConversations = {
  createAgentConversation: post(
    '/agents/desktop/conversations',
    (body: NewAgentConversation) => ({ body, deduped: true }),
    whole<{ sessionId: string }>,
  ),
  patchAgentConversation: patch(
    '/agents/desktop/conversations/{sessionId}',
    (sessionId: string, change: { model?: string | null; effort?: string | null }) => ({
      path: { sessionId },
      body: change,
    }),
    whole<{ model?: string | null; effort?: string | null }>,
  ),
  sendAgentMessage: post(
    '/agents/desktop/conversations/{sessionId}/messages',
    (sessionId: string, message: AgentMessage) => ({
      path: { sessionId },
      body: messageBody(message),
      deduped: true,
    }),
    /** `steered`: the message went into the running turn. */
    whole<{ steered?: boolean } | undefined>,
  ),
  moveAgentConversation: post(
    '/agents/desktop/conversations/{sessionId}/move',
    (sessionId: string, body: FolderMove) => ({ path: { sessionId }, body, deduped: true }),
    whole<{ sessionId: string }>,
  ),
  startAgentReview: post(
    '/agents/desktop/conversations/{sessionId}/review',
    (sessionId: string, clientMessageId: string, target: ReviewTarget) => ({
      path: { sessionId },
      body: { clientMessageId, target },
    }),
    nothing,
  ),
  getAgentReviewTargets: get(
    '/agents/desktop/conversations/{sessionId}/review/targets',
    (sessionId: string) => ({ path: { sessionId }, timeoutMs: REVIEW_TARGETS_TIMEOUT_MS }),
    whole<ReviewTargets>,
  ),
  uploadAgentAttachment: post(
    '/agents/desktop/conversations/{sessionId}/attachments',
    (sessionId: string, { name, mimeType, bytes, timeoutMs }: AgentAttachment) => ({
      path: { sessionId },
      query: { name },
      file: { bytes, type: mimeType },
      timeoutMs,
    }),
    whole<{ id: string }>,
  ),
  stopAgentBackground: post(
    '/agents/desktop/conversations/{sessionId}/background/stop',
    (sessionId: string, taskIds: string[]) => ({ path: { sessionId }, body: { taskIds } }),
    whole<{ stopping: string[] }>,
  ),
  previewAgentUndo: post(
    '/agents/desktop/conversations/{sessionId}/undo/preview',
    (sessionId: string, taskId: string) => ({
      path: { sessionId },
      body: { taskId },
      timeoutMs: UNDO_TIMEOUT_MS,
    }),
    whole<StoredRecord | undefined>,
  ),
  undoAgentTurn: post(
    '/agents/desktop/conversations/{sessionId}/undo',
    (sessionId: string, taskId: string, scope?: unknown) => ({
      path: { sessionId },
      body: { taskId, scope },
      timeoutMs: UNDO_TIMEOUT_MS,
    }),
    whole<StoredRecord | undefined>,
  ),
  listAgentTools: get(
    '/agents/desktop/conversations/{sessionId}/tools',
    (sessionId: string) => ({ path: { sessionId }, timeoutMs: TOOLS_TIMEOUT_MS }),
    whole<ConversationTools>,
  ),
  setAgentTool: put(
    '/agents/desktop/conversations/{sessionId}/tools/{kind}/{name}',
    (sessionId: string, kind: ToolSwitch, name: string, enabled: boolean) => ({
      path: { sessionId, kind, name },
      body: { enabled },
      timeoutMs: TOOLS_TIMEOUT_MS,
    }),
    whole<ConversationTools>,
  ),
  refreshAgentHistory: post(
    '/agents/desktop/conversations/{sessionId}/history',
    (sessionId: string, { renewOnly }: { renewOnly?: boolean } = {}) => ({
      path: { sessionId },
      query: given({ renew: renewOnly && 'only' }),
    }),
    whole<{ status: string }>,
  ),
  warmAgentConversation: post(
    '/agents/desktop/conversations/{sessionId}/warm',
    (sessionId: string) => ({ path: { sessionId }, query: { history: 'off' } }),
    nothing,
  ),
  createTovraConversation: post(
    '/agents/tovra/conversations',
    (todo?: HandedTodo) => ({ body: given({ todo }) }),
    whole<{ sessionId: string }>,
  ),
};

/**
 * Builds the body field by field instead of passing the message on. `clientMessageId` and `text`
 * are in it in any case, even when the text is empty, while the optional fields go through
 * `given`, and the two lists through `unlessEmpty` first.
 */
function messageBody({ clientMessageId, text, attachmentIds = [], interject, ...rest }: AgentMessage) {
  // The defaults stand in for undefined only; a null list would reach `unlessEmpty` as null.
  const { brief, replyTo, sourceSessionId, todo, thread, sources = [], composition, mode } = rest;
  return {
    clientMessageId,
    text,
    ...given({
      attachmentIds: unlessEmpty(attachmentIds),
      interject,
      brief,
      replyTo,
      sourceSessionId,
      todo,
      thread,
      sources: unlessEmpty(sources),
      composition,
      mode,
    }),
  };
}
