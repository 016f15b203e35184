/**
 * What passes between the core and the agent daemon on the channel of its long run. The daemon is another program,
 * of another age perhaps: what it sends is read here, and what can't be read is passed over.
 */
import {
  filledText,
  isRecord,
  listOf,
  present,
  recordOf,
  type StoredRecord,
  textOf,
} from '../../base/values/stored-values.ts';
import type { AgentAnswer } from '../../conversation/events/agent-request.ts';
import {
  type AcpProvider,
  type ConversationAgent,
  isConversationAgent,
} from '../../conversation/threads/agent-providers.ts';
import { type DaemonStatus, daemonStatusOf } from './daemon-status.ts';

/** One started process of the daemon. */
export interface DaemonProcess {
  postMessage: (command: DaemonCommand) => void;
  kill: () => void;
  onMessage: (listener: (message: unknown) => void) => void;
  /** After its last line. There is no code when a signal ended it. */
  onExit: (listener: (code: number | undefined) => void) => void;
  /** Every line of either stream that isn't blank. */
  onOutput: (listener: (line: string) => void) => void;
}

export type LaunchDaemon = (args: string[]) => DaemonProcess;

export type DaemonCommand =
  | { type: 'request'; id: string; request: CoreRequest }
  | { type: 'reply'; id: string; answer: CoreAnswer }
  | { type: 'answer'; requestId: string; answer: AgentAnswer }
  | { type: 'revoke-grant'; id: string }
  | { type: 'sleep'; asleep: boolean }
  | ({ type: 'ring'; claim?: true } & DaemonRingState)
  | { type: 'usage' }
  | { type: 'stop'; ifIdle?: true };

export type DaemonMessage =
  | { type: 'status'; status: DaemonStatus }
  | { type: 'response'; id: string; answer: CoreAnswer | undefined }
  | ({ type: 'ask' } & HostAsk)
  | { type: 'thread.changed'; thread: DaemonThread; turns: readonly unknown[] }
  | { type: 'thread.running'; thread: DaemonThread; open: OpenThreadTurn | undefined }
  | { type: 'stop.refused' };

/** How much this computer is worth as the ring's holder right now. */
export interface DaemonRingState {
  enabled: boolean;
  awake: boolean;
  active: boolean;
  busy: boolean;
}

/** An agent's own thread on this computer. Without a conversation of its own, its id stands for that. */
export interface DaemonThread {
  provider: ConversationAgent;
  conversationId: string;
  workspaceId?: string;
  threadId: string;
}

/** The turn that a thread is at: the user's words, and since when. */
export interface OpenThreadTurn {
  user: string;
  at?: string;
}

export type CoreRequest =
  | { op: 'sessions.list'; limit: number }
  | ({ op: 'history.read'; known: string[]; renewOnly?: true } & DaemonThread)
  | { op: 'recent.folders'; provider: AcpProvider };

export type CoreAnswer = { ok: true; result: unknown } | { ok: false; code: string };

/** What the daemon may ask of the core. It is told so in its environment. */
export const HOST_OPS = 'meeting.read';

export interface HostRequest {
  op: typeof HOST_OPS;
  sessionId: string;
  maxLines: number;
}

export interface HostAsk {
  id: string;
  request: HostRequest;
}

export function daemonMessageOf(value: unknown): DaemonMessage | undefined {
  const message = recordOf(value);
  const { type, id } = message;
  switch (type) {
    case 'stop.refused':
      return { type };
    case 'response':
      return typeof id === 'string' ? { type, id, answer: answerOf(message.answer) } : undefined;
    case 'ask': {
      const ask = hostAskOf(message);
      return ask && { type, ...ask };
    }
    case 'thread.changed': {
      const thread = threadOf(recordOf(message.thread));
      return thread && { type, thread, turns: listOf(message.turns) };
    }
    case 'thread.running': {
      const thread = threadOf(recordOf(message.thread));
      return thread && { type, thread, open: openTurnOf(message.open) };
    }
    default: {
      const status = daemonStatusOf(message);
      return status && { type: 'status', status };
    }
  }
}

export function hostAskOf(message: unknown): HostAsk | undefined {
  const { id, request } = recordOf(message);
  const { op, sessionId, maxLines } = recordOf(request);
  if (typeof id !== 'string' || op !== HOST_OPS || typeof sessionId !== 'string') return undefined;
  if (typeof maxLines !== 'number' || !Number.isInteger(maxLines)) return undefined;
  return { id, request: { op, sessionId, maxLines } };
}

function answerOf(value: unknown): CoreAnswer | undefined {
  if (!isRecord(value)) return undefined;
  if (value.ok === true) return { ok: true, result: value.result };
  return { ok: false, code: textOf(value.code) ?? 'failed' };
}

function threadOf({
  provider,
  conversationId,
  workspaceId,
  threadId,
}: StoredRecord): DaemonThread | undefined {
  if (!isConversationAgent(provider) || typeof conversationId !== 'string') return undefined;
  if (typeof threadId !== 'string') return undefined;
  return present({ provider, conversationId, workspaceId: textOf(workspaceId), threadId });
}

function openTurnOf(value: unknown): OpenThreadTurn | undefined {
  return isRecord(value) ? present({ user: textOf(value.user) ?? '', at: filledText(value.at) }) : undefined;
}
