/**
 * Stops messages, also one that is still on its way. The back end can stop only a task that it has, so such a stop is
 * kept with the message and asked for, several times if need be, once the message has gone out.
 */
import { t } from '../../../catalogs/app-language.ts';
import { describeError, isUnanswered, QuarroApiError } from '../../account/back-end/quarro-api-error.ts';
import { keepWrite } from '../../account/stores/outbox-writes.ts';
import { type Deferred, deferred } from '../../base/deferred.ts';
import { pause, type Schedule } from '../../base/schedule.ts';
import { ChatError } from '../chat-error.ts';
import type { ChatStopOutcome } from '../chat-queue.ts';
import type { ChatTurnUpdate } from '../chat-turn.ts';
import type { LiveEvent } from '../live-event.ts';
import type { ChatTurnState, KeptMessage, LiveTurns } from '../replies/live-turns.ts';
import { OWNED_CHECK_DELAYS_MS } from './acceptances.ts';
import { keptMessage } from './kept-messages.ts';
import type { Outcomes } from './outcomes.ts';

export interface StopsDeps {
  /** Answers "deleted" for a task that had not begun. */
  stopTask: (sessionId: string, taskId: string) => Promise<string>;
  /** The chat of a running task that was not sent from here. */
  openTurnChat: (taskId: string) => string | undefined | Promise<string | undefined>;
  onUpdate: (update: ChatTurnUpdate) => void;
  onLive: (event: LiveEvent) => void;
  generation: () => number;
  schedule: Schedule;
}

export interface Stops {
  /** `onItsWay` is the message while an attempt to send it runs. */
  stop: (
    taskId: string,
    chatId: string | undefined,
    onItsWay: KeptMessage | undefined,
  ) => Promise<ChatStopOutcome>;
  /** The message has just gone out: asks for the stop that it carries, if any. */
  afterSending: (turn: ChatTurnState) => void;
  /** The attempt is over. If the message did not go out, there is nothing to wait for. */
  afterAttempt: (taskId: string) => void;
  /** Asks for a stop that was kept over a lost connection or a restart. */
  tellKept: (message: KeptMessage, turn: ChatTurnState | undefined) => Promise<unknown>;
}

export function createStops(deps: StopsDeps, turns: LiveTurns, outcomes: Outcomes): Stops {
  const { stopTask, generation, schedule } = deps;
  const owed = new Map<string, Deferred<ChatStopOutcome>>();

  async function stopTurn(message: KeptMessage, turn: ChatTurnState | undefined): Promise<ChatStopOutcome> {
    const { taskId, sessionId } = message;
    for (const delay of OWNED_CHECK_DELAYS_MS) {
      if (delay > 0) await pause(schedule, delay);
      if (turn ? !turns.isLive(turn) : generation() !== message.generation) return undefined;
      const answer = await stopTask(sessionId, taskId).catch(passOverIfEarly);
      if (answer === TOO_EARLY) continue;
      outcomes.mark(message, 'settled');
      if (answer !== 'deleted') return undefined;
      tellAborted(message, turn);
      return answer;
    }
    throw new ChatError(t('errors.stop-failed'));
  }

  function tellAborted(
    { taskId, sessionId, generation: begun }: KeptMessage,
    turn: ChatTurnState | undefined,
  ): void {
    if (!turn) {
      if (generation() === begun) deps.onUpdate({ taskId, sessionId, status: 'aborted', text: '' });
      return;
    }
    outcomes.answered(turn);
    if (turn.status !== 'aborted') turns.emit(turn, { status: 'aborted' });
  }

  function owe({ outbox, taskId }: KeptMessage): Promise<ChatStopOutcome> | undefined {
    const write = keptMessage(outbox, taskId);
    if (!write) return undefined;
    try {
      keepWrite(outbox, { ...write, body: { ...write.body, stop: true } });
    } catch {
      throw new ChatError(t('errors.stop-failed'));
    }
    takeOwed(taskId)?.resolve(undefined);
    const stop = deferred<ChatStopOutcome>();
    owed.set(taskId, stop);
    return stop.promise;
  }

  function takeOwed(taskId: string): Deferred<ChatStopOutcome> | undefined {
    const stop = owed.get(taskId);
    owed.delete(taskId);
    return stop;
  }

  async function stopElsewhere(taskId: string, chatId: string | undefined): Promise<ChatStopOutcome> {
    const begun = generation();
    const sessionId = chatId ?? (await deps.openTurnChat(taskId));
    if (!sessionId) throw new ChatError(t('errors.nothing-running'));
    const answer = await stopTask(sessionId, taskId);
    if (answer !== 'deleted' || generation() !== begun) return undefined;
    deps.onLive({ type: 'chat', sessionId, taskId, status: 'aborted' });
    return answer;
  }

  return {
    async stop(taskId, chatId, onItsWay) {
      const turn = turns.ofTask(taskId);
      if (turn) return stopTurn(turn, turn);
      return (onItsWay && owe(onItsWay)) ?? stopElsewhere(taskId, chatId);
    },
    afterSending(turn) {
      if (!keptMessage(turn.outbox, turn.taskId)?.body.stop) return;
      const stop = takeOwed(turn.taskId);
      const warn = warning('[noriva-chat] a message stopped on its way was not stopped:');
      stopTurn(turn, turn).then(stop?.resolve, stop?.reject ?? warn);
    },
    afterAttempt: (taskId) => takeOwed(taskId)?.resolve(undefined),
    tellKept: (message, turn) =>
      stopTurn(message, turn).catch(warning('[noriva-chat] a kept Stop was not told:')),
  };
}

const TOO_EARLY = Symbol();

/** The request may have overtaken the message, or not have arrived. */
function passOverIfEarly(failure: unknown): typeof TOO_EARLY {
  if (isUnanswered(failure) || (failure instanceof QuarroApiError && failure.code === 'TASK_NOT_FOUND'))
    return TOO_EARLY;
  throw failure;
}

function warning(complaint: string): (failure: unknown) => void {
  return (failure) => console.warn(complaint, describeError(failure));
}
