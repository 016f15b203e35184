/** The requests that bring an agent words: a message, and the start of a thread. */
import type { AgentSendOptions } from '../../agents/messages/agent-send.ts';
import type { ThreadOptions, ThreadRequest } from '../../agents/threads/conversation-start.ts';
import { present, recordOf, unlessEmpty } from '../../base/values/stored-values.ts';
import { MAX_AGENT_MESSAGE } from '../limits.ts';
import { conversationAgent, folderId } from './agents.ts';
import { messageFiles } from './files.ts';
import { carriedSources, compositionOf, handedTodo, handedTodos, replyMessageId } from './messages.ts';
import { boundedString, type Check, optional, record, trimmed, uuid } from './values.ts';

/** The options come first: what goes along decides whether the words may be missing. */
export function sendRequest(text: unknown, given: unknown): { words: string; options?: AgentSendOptions } {
  // Options that are no record read as an empty one, so a message without them is fine. The three
  // fields taken out here are compared with exact values below; the rest go through checks.
  const { mode, accepted, interject, ...carried } = recordOf(given);
  const sources = filled(carried.sources, carriedSources);
  const files = filled(carried.files, messageFiles);
  // The fields without a value must go, since the count of keys below decides whether there are
  // options. A mode other than "plan", or a flag that isn't exactly true, is dropped without a
  // failure. The composition check is also told whether files go along.
  const options = present<AgentSendOptions>({
    sources,
    files,
    replyTo: optional(carried.replyTo, (reply) => ({ messageId: replyMessageId(reply) })),
    sourceSessionId: optional(carried.sourceSessionId, uuid),
    clientMessageId: optional(carried.clientMessageId, (id) => boundedString(id, 100, 'message id')),
    todo: optional(carried.todo, handedTodo),
    composition: optional(carried.composition, (composed) => compositionOf(composed, files !== undefined)),
    mode: mode === 'plan' ? mode : undefined,
    accepted: accepted === true ? true : undefined,
    interject: interject === true ? true : undefined,
  });
  // Only these five can stand in for words. Blank words with one file pass, while blank words with
  // just the mode "plan" still have to meet the length check in agentWords.
  const saysSomething = options.composition ?? options.replyTo ?? options.todo ?? sources ?? files;
  const words = agentWords(text, saysSomething !== undefined);
  // When no option is left the key is absent, not an empty record.
  return Object.keys(options).length > 0 ? { words, options } : { words };
}

export function threadRequest(value: unknown): ThreadRequest {
  const given = recordOf(value);
  const files = filled(given.files, messageFiles);
  const todo = optional(given.todo, handedTodo);
  const todos = filled(given.todos, handedTodos);
  const sources = filled(given.sources, carriedSources);
  // The reply is looked at as it came. Its id is checked further down, after the words, so a wrong
  // one still fails the request.
  const saysSomething = given.replyTo ?? todo ?? todos ?? sources ?? files;
  // The agent, the request id and the message id are required. Hand-off and acceptance count when
  // they are exactly true and are left out otherwise.
  return present<ThreadRequest>({
    provider: conversationAgent(given.provider),
    workspaceId: optional(given.workspaceId, folderId),
    handOff: given.handOff === true ? true : undefined,
    todo,
    todos,
    parent: optional(given.parent, uuid),
    accepted: given.accepted === true ? true : undefined,
    words: agentWords(given.words, saysSomething !== undefined),
    requestId: requestId(given.requestId),
    messageId: uuid(given.messageId),
    replyTo: optional(given.replyTo, uuid),
    id: optional(given.id, uuid),
    files,
    sources,
  });
}

/**
 * Other than in threadRequest, a value that is no record fails here, and the request id may be
 * missing.
 */
export function threadOptions(value: unknown): ThreadOptions {
  const options = record(value, 'thread options');
  return present<ThreadOptions>({
    source: optional(options.source, (given) => {
      // Once a source is given, it needs both the session and the message.
      const { sessionId, messageId } = record(given, 'thread source');
      return { sessionId: uuid(sessionId), messageId: uuid(messageId) };
    }),
    parent: optional(options.parent, uuid),
    workspaceId: optional(options.workspaceId, folderId),
    requestId: optional(options.requestId, requestId),
    id: optional(options.id, uuid),
  });
}

function requestId(value: unknown): string {
  return boundedString(value, 100, 'request');
}

function agentWords(value: unknown, mayBeEmpty: boolean): string {
  const words = trimmed(value);
  // An empty text skips the length check only when the caller found something else that goes
  // along.
  return words === '' && mayBeEmpty ? words : boundedString(words, MAX_AGENT_MESSAGE, 'message');
}

/** An empty list says as little as none. */
function filled<Entry>(value: unknown, check: Check<Entry[]>): Entry[] | undefined {
  // Absent and empty both become undefined, so a caller's test against undefined means at least
  // one entry.
  return unlessEmpty(optional(value, check) ?? []);
}
