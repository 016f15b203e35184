/**
 * Lets a sender wait until the back end has its message. The first of these decides: the back end knows the task, the
 * reply is complete, the message is refused. A reply to another message or to a card is lenient: where others fail,
 * it counts as kept, since it shows in the chat and can be sent again from there.
 */
import { t } from '../../../catalogs/app-language.ts';
import { deferred } from '../../base/deferred.ts';
import { pause, type Schedule, type Scheduled } from '../../base/schedule.ts';
import { ChatError } from '../chat-error.ts';
import type { ChatTurnUpdate } from '../chat-turn.ts';

/** The waits before each try of something that the back end can do only once it has the message. */
export const OWNED_CHECK_DELAYS_MS = [0, 250, 500, 1000, 2000, 4000];
const REFUSAL_GRACE_MS = 3_000;

/** "provisional" is a failed task, which a refusal may still follow. */
export type FailureKind = 'provisional' | 'refused';
export type Accepted = 'owned' | 'kept';

export interface Acceptances {
  await: (taskId: string, sessionId: string, isLenient: boolean) => Promise<Accepted>;
  /** Whether its sender still waits, and so will have the words back if it is refused. */
  isAwaited: (taskId: string) => boolean;
  /** Whether its sender has the words back after any failure, and doesn't wait for a refusal. */
  failsAtOnce: (taskId: string) => boolean;
  settle: (taskId: string, status: ChatTurnUpdate['status'], error?: string, kind?: FailureKind) => void;
  /** The message left the outbox before it went out: deleted with its chat, or found to have arrived earlier. */
  settleGone: (taskId: string) => Promise<void>;
  failAll: (error: string) => void;
}

interface SendAcceptance {
  result: Promise<Accepted>;
  resolve: (accepted: Accepted) => void;
  reject: (failure: ChatError) => void;
  sessionId: string;
  lenient: boolean;
  checking?: boolean;
  grace?: Scheduled;
}

interface AcceptancesDeps {
  isKnown: (sessionId: string, taskId: string) => Promise<boolean>;
  /** The id that a chat has now. */
  chatOf: (sessionId: string) => string;
  schedule: Schedule;
}

export function createAcceptances({ isKnown, chatOf, schedule }: AcceptancesDeps): Acceptances {
  const waiting = new Map<string, SendAcceptance>();

  const settleAcceptance: Acceptances['settle'] = (taskId, status, error, kind) => {
    const acceptance = waiting.get(taskId);
    if (!acceptance) return;
    const isKept = status === 'failed' && acceptance.lenient && kind !== 'refused';
    if (status === 'completed') end(taskId, 'owned');
    else if (status === 'queued' || status === 'running') void confirmOwned(taskId, acceptance);
    else if (!isKept) end(taskId, new ChatError(error ?? t('errors.message-not-sent')));
    else if (kind === 'provisional')
      acceptance.grace ??= schedule(() => end(taskId, 'kept'), REFUSAL_GRACE_MS);
    else end(taskId, 'kept');
  };

  async function confirmOwned(taskId: string, acceptance: SendAcceptance): Promise<void> {
    if (acceptance.checking) return;
    acceptance.checking = true;
    const isOver = () => waiting.get(taskId) !== acceptance;
    for (const delay of OWNED_CHECK_DELAYS_MS) {
      if (delay > 0) await pause(schedule, delay);
      if (isOver()) return;
      const isOwned = await isKnown(chatOf(acceptance.sessionId), taskId);
      if (isOver()) return;
      if (isOwned) return end(taskId, 'owned');
    }
    end(taskId, acceptance.lenient ? 'kept' : new ChatError(t('errors.message-unconfirmed')));
  }

  function end(taskId: string, outcome: Accepted | ChatError): void {
    const acceptance = waiting.get(taskId);
    waiting.delete(taskId);
    acceptance?.grace?.cancel();
    if (outcome instanceof ChatError) acceptance?.reject(outcome);
    else acceptance?.resolve(outcome);
  }

  return {
    /** Who sends the same message again while the first sender waits, waits with it. */
    await(taskId, sessionId, lenient) {
      const held = waiting.get(taskId);
      if (held) return held.result;
      const { promise: result, resolve, reject } = deferred<Accepted>();
      waiting.set(taskId, { result, resolve, reject, sessionId, lenient });
      return result;
    },
    isAwaited: (taskId) => waiting.has(taskId),
    failsAtOnce: (taskId) => waiting.get(taskId)?.lenient === false,
    settle: settleAcceptance,
    async settleGone(taskId) {
      const acceptance = waiting.get(taskId);
      if (!acceptance) return;
      const isOwned = await isKnown(chatOf(acceptance.sessionId), taskId);
      if (waiting.get(taskId) === acceptance) settleAcceptance(taskId, isOwned ? 'completed' : 'aborted');
    },
    failAll(error) {
      for (const taskId of [...waiting.keys()]) settleAcceptance(taskId, 'failed', error);
    },
  };
}
