/**
 * The back end's record of the conversation that the user works in, shared by all devices: what is said into the
 * ring goes there. Its times are by the back end's clock.
 */
import { instantOf } from '../../base/values/instants.ts';
import { isRecord, numberOf, readAll, recordOf, textOf } from '../../base/values/stored-values.ts';
import type { ConversationTarget } from '../current-conversation.ts';

/** Stands for a chat that isn't made yet. */
export const NEW_CHAT = 'new-chat';

/** Times are milliseconds, and absent where the back end gave none that can be read. */
export interface RingTarget {
  version: number;
  setAt?: number;
  expiresAt?: number;
  target?: ConversationTarget;
  history: { from: number; until: number; target: ConversationTarget }[];
  /** From when on the record accounts for the past. */
  coveredFrom?: number;
}

export type ActiveConversation =
  { kind: 'main' | 'unknown' } | { kind: 'target'; target: ConversationTarget };

/** A conversation that the user picked here, and that the back end has not confirmed. */
export interface Selection {
  /** By this computer's clock. */
  at: number;
  /** Its report waits, or is being sent. */
  queued: boolean;
  /** When the back end took the newest that came of this computer. */
  ownSetAt?: number;
}

/** The record as the back end gives it; nothing for an account that never had a current conversation. */
export function readRingTarget(value: unknown): RingTarget | undefined {
  if (!isRecord(value)) return undefined;
  const { version, setAt, expiresAt, target, history, coveredFrom = setAt } = value;
  return {
    version: numberOf(version) ?? 0,
    setAt: instantOf(setAt),
    expiresAt: instantOf(expiresAt),
    target: targetOf(target),
    history: readAll(history, spanOf),
    coveredFrom: coveredFrom === null ? Number.NEGATIVE_INFINITY : instantOf(coveredFrom),
  };
}

function targetOf(value: unknown): ConversationTarget | undefined {
  const target = recordOf(value);
  const sessionId = textOf(target.sessionId);
  return sessionId === undefined ? undefined : { ...target, sessionId, kind: textOf(target.kind) ?? '' };
}

function spanOf(value: unknown): RingTarget['history'][number] | undefined {
  const span = recordOf(value);
  const [from, until, target] = [instantOf(span.from), instantOf(span.until), targetOf(span.target)];
  return from !== undefined && until !== undefined && target ? { from, until, target } : undefined;
}

export function activeAt(record: RingTarget | undefined, at: number): ActiveConversation {
  if (!record) return { kind: 'main' };
  const { setAt, expiresAt = Number.POSITIVE_INFINITY, target, history, coveredFrom } = record;
  if (setAt === undefined) return { kind: 'unknown' };
  if (at >= setAt) return target && at < expiresAt ? { kind: 'target', target } : { kind: 'main' };
  const span = history.find(({ from, until }) => from <= at && at < until);
  if (span) return { kind: 'target', target: span.target };
  return { kind: coveredFrom !== undefined && at >= coveredFrom ? 'main' : 'unknown' };
}

/**
 * The conversation that is current. This computer's clock may be behind the back end's: what was set has begun all the
 * same.
 */
export function activeNow(record: RingTarget | undefined, now: number): ActiveConversation {
  return activeAt(record, Math.max(now, record?.setAt ?? now));
}

/** A pick is given up only for one that was made later, and elsewhere. */
export function settleSelect(
  selection: Selection,
  record: RingTarget | undefined,
): 'wait' | 'resend' | 'drop' {
  const { at, queued, ownSetAt = Number.NEGATIVE_INFINITY } = selection;
  if (queued) return 'wait';
  const setAt = record?.setAt;
  return setAt !== undefined && setAt > ownSetAt && setAt >= at ? 'drop' : 'resend';
}
