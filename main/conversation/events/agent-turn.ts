import { instantOf, timeText } from '../../base/values/instants.ts';
import {
  booleanOf,
  filledText,
  flagOf,
  isRecord,
  listOf,
  oneOf,
  present,
  readAll,
  recordOf,
  textOf,
  wholeNumber,
} from '../../base/values/stored-values.ts';
import { type ConversationAgent, isConversationAgent } from '../threads/agent-providers.ts';
import { type AgentRequest, parseRequest } from './agent-request.ts';
import { type ReviewTarget, reviewOf } from './review-target.ts';
import { eventText, type SessionEvent, turnMetadata } from './session-event.ts';
import { type TurnItem, toItem } from './turn-item.ts';

/** In a turn that is under way; the other three are its ends. */
export const LIVE_TURN_STATUSES = ['queued', 'offline', 'running', 'stopping'] as const;
export const STATUSES = [...LIVE_TURN_STATUSES, 'completed', 'failed', 'stopped'] as const;
export type TurnStatus = (typeof STATUSES)[number];

export interface TurnError {
  code: string;
  message: string;
  /** A new try is offered. */
  retryable: boolean;
}

/** File changes taken back, alone or together with an earlier turn's. */
export interface UndoneChanges {
  files: number;
  byEarlier?: true;
  at?: string;
}

export interface PartlyUndoneChanges {
  files: number;
  skipped: number;
  at: string;
}

/** What an agent did about one message, or what it is doing. */
export interface AgentTurn {
  taskId: string;
  provider: ConversationAgent;
  status: TurnStatus;
  items: TurnItem[];
  /** The reply so far; may be empty. */
  text: string;
  error?: TurnError;
  /** False marks a stop that the computer did not confirm. */
  stopConfirmed?: boolean;
  withdrawn?: true;
  /** Stands for the reply in notifications. */
  conclusion?: string;
  undone?: UndoneChanges;
  undonePartly?: PartlyUndoneChanges;
  /** How many files could be restored by an undo. */
  checkpointed?: number;
  review?: ReviewTarget;
  startedAt?: string;
  finishedAt?: string;
  /** When the agent last added to its reply. */
  saidAt?: string;
  /** The user asked to be reminded when the usage limit resets. */
  reminder?: true;
  /** Only while running: what the agent asks of the user. */
  request?: AgentRequest;
  /** Only while queued: the turn waits for the agent's usage limit to reset. */
  wait?: { resetsAt?: string };
}

/** A log is read again whenever one of its turns goes on, and then the others are as they were. */
const parsed = new WeakMap<SessionEvent, { turn: AgentTurn | undefined }>();

/** The turn that an event holds; none for a user's message and for events outside any task. */
export function parseTurn(event: SessionEvent): AgentTurn | undefined {
  const known = parsed.get(event);
  if (known) return known.turn;
  const turn = turnIn(event);
  parsed.set(event, { turn });
  return turn;
}

/** A turn that goes on has one step more, and all others as they were; or a word more, and the very same list. */
const items = new WeakMap<object, TurnItem | undefined>();
const itemLists = new WeakMap<object, TurnItem[]>();

function itemsOf(stored: readonly unknown[]): TurnItem[] {
  const list = itemLists.get(stored) ?? readAll(stored, itemOf);
  itemLists.set(stored, list);
  return list;
}

function itemOf(stored: unknown): TurnItem | undefined {
  if (!isRecord(stored)) return undefined;
  if (!items.has(stored)) items.set(stored, toItem(stored));
  return items.get(stored);
}

function turnIn(event: SessionEvent): AgentTurn | undefined {
  const task = turnMetadata(event);
  if (task?.role !== 'agent' || !isConversationAgent(task.provider)) return undefined;
  const status = asTurnStatus(task.status) ?? 'queued';
  return present<AgentTurn>({
    taskId: task.taskId,
    provider: task.provider,
    status,
    items: itemsOf(listOf(task.items)),
    text: eventText(event.content),
    error: task.error === undefined ? undefined : errorOf(task.error),
    stopConfirmed: booleanOf(task.stopConfirmed),
    withdrawn: flagOf(task.withdrawn),
    conclusion: filledText(task.conclusion),
    undone: undoneOf(task.undone),
    undonePartly: partialUndoOf(task.undonePartly),
    checkpointed: wholeNumber(task.checkpointed, 0),
    review: reviewOf(task.review),
    startedAt: filledText(task.startedAt),
    finishedAt: filledText(task.finishedAt),
    saidAt: filledText(task.saidAt),
    reminder: flagOf(task.reminder),
    request: requestOf(task.request, status),
    wait: status === 'queued' ? limitWaitOf(task.wait) : undefined,
  });
}

export function asTurnStatus(value: unknown): TurnStatus | undefined {
  return oneOf(STATUSES, value);
}

export function isLive(status: TurnStatus): boolean {
  return LIVE_TURN_STATUSES.some((live) => live === status);
}

function errorOf(value: unknown): TurnError {
  const { code, message, retryable } = recordOf(value);
  return { code: textOf(code) ?? '', message: textOf(message) ?? '', retryable: retryable === true };
}

/** A request left on a turn that no longer runs is nobody's question. */
export function requestOf(value: unknown, status: TurnStatus): AgentRequest | undefined {
  return status === 'running' ? parseRequest(value) : undefined;
}

export function limitWaitOf(value: unknown): AgentTurn['wait'] {
  const { reason, resetsAt } = recordOf(value);
  return reason === 'usage_limit' ? present({ resetsAt: timeText(resetsAt) }) : undefined;
}

export function undoneOf(value: unknown): UndoneChanges | undefined {
  const { files, byEarlier, at } = recordOf(value);
  if (typeof files !== 'number' || !Number.isInteger(files)) return undefined;
  return present<UndoneChanges>({ files, byEarlier: flagOf(byEarlier), at: timeText(at) });
}

export function partialUndoOf(value: unknown): PartlyUndoneChanges | undefined {
  const undo = recordOf(value);
  const files = wholeNumber(undo.files, 1);
  const skipped = wholeNumber(undo.skipped, 1);
  const at = timeText(undo.at);
  return files && skipped && at ? { files, skipped, at } : undefined;
}

/** Where a turn stands in time, in milliseconds: a live one after everything else. */
export function turnPlace({ status, finishedAt }: AgentTurn, fallback: number): number {
  return isLive(status) ? Number.POSITIVE_INFINITY : (instantOf(finishedAt) ?? fallback);
}
