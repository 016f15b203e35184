/**
 * Agents may answer each other by themselves. The back end pauses such a chain when it grows long, and writes
 * the pause or a stop into the events that it held.
 */
import {
  entryOf,
  filledText,
  oneOf,
  present,
  recordOf,
  type StoredRecord,
} from '../../base/values/stored-values.ts';
import type { SessionEvent } from '../events/session-event.ts';
import { COPIES, readStampsOf, threadOf } from './message-envelope.ts';

export interface ChainState {
  cause: string;
  state: 'paused' | 'stopped';
  /** ISO time. */
  at: string;
  /** Paused after this many automatic replies. */
  limit?: 30;
}

interface ChainEvent {
  cause: string;
  state: string;
  at: string;
  limit?: 30;
}

/**
 * What holds or stopped the conversation's chain. A pause counts until the reader has read it, a stop until
 * anything follows it. Readers are conversations by their session id, and "noriva" for the product AI's chats.
 */
export function chainOf(events: readonly SessionEvent[], reader: string): ChainState | undefined {
  let pause: ChainState | undefined;
  let newest: ChainEvent | undefined;
  let lastTimestamp = '';
  for (const event of events) {
    if (event.timestamp > lastTimestamp) lastTimestamp = event.timestamp;
    const chain = chainEventOf(event);
    if (!chain) continue;
    const { cause, state, at, limit } = chain;
    const isNewestPause = state === 'paused' && at >= (pause?.at ?? '') && !hasRead(event, reader);
    if (isNewestPause) pause = present<ChainState>({ cause, state, at, limit });
    if (at >= (newest?.at ?? '')) newest = chain;
  }
  if (pause) return pause;
  const isStopped = newest?.state === 'stopped' && newest.at >= lastTimestamp;
  return newest && isStopped ? { cause: newest.cause, state: 'stopped', at: newest.at } : undefined;
}

export function chainCauseOf({ customMetadata }: SessionEvent): string | undefined {
  return filledText(recordOf(customMetadata?.chain).cause);
}

function chainEventOf(event: SessionEvent): ChainEvent | undefined {
  const chain = recordOf(event.customMetadata?.chain);
  const cause = filledText(chain.cause);
  const state = filledText(chain.state);
  if (!cause || !state) return undefined;
  return {
    cause,
    state,
    at: filledText(chain.at) ?? event.timestamp,
    limit: chain.limit === 30 ? 30 : undefined,
  };
}

/** The reader's own message, copied in here, carries its stamp without having been read. */
function hasRead({ customMetadata = {} }: SessionEvent, reader: string): boolean {
  const stamp = entryOf(readStampsOf(customMetadata) ?? {}, reader);
  return stamp !== undefined && !isOwnCopy(recordOf(customMetadata.agentTurn), reader);
}

function isOwnCopy(task: StoredRecord, reader: string): boolean {
  const thread = threadOf(task);
  const isCopy = oneOf(COPIES, task.copy) !== undefined;
  return isCopy && thread?.by === 'thread' && thread.author.sessionId === reader;
}
