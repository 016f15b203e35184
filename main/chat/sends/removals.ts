/** Takes messages back that wait: out of their chat's queue, and out of the outbox, from where they would go again. */
import { t } from '../../../catalogs/app-language.ts';
import { outcomeUnknown } from '../../account/back-end/quarro-api-error.ts';
import type { LocalStore } from '../../account/stores/local-store.ts';
import { pause, type Schedule } from '../../base/schedule.ts';
import type { ChatSend } from '../../conversation/message-list/kept-writes.ts';
import { ChatError } from '../chat-error.ts';
import type { RemoveOutcome } from '../chat-queue.ts';
import type { ChatTurnUpdate } from '../chat-turn.ts';
import { keptMessage } from './kept-messages.ts';
import type { Outcomes } from './outcomes.ts';
import { removeOutcome } from './queue-view.ts';

const PAUSES_MS = [500, 1_500];

export interface RemovalsDeps {
  outbox: () => Promise<LocalStore>;
  generation: () => number;
  schedule: Schedule;
  /** Gives the status that the task had. */
  deleteTask: (sessionId: string, taskId: string) => Promise<string>;
  taskKnown: (sessionId: string, taskId: string) => Promise<boolean>;
  onUpdate: (update: ChatTurnUpdate) => void;
}

/** Takes a message that waits out of its chat's queue, or lets go of one that was refused. */
export type RemoveMessage = (sessionId: string, taskId: string) => Promise<RemoveOutcome>;

interface RemovalParts {
  outcomes: Pick<Outcomes, 'mark'>;
}

export function createRemovals(deps: RemovalsDeps, { outcomes }: RemovalParts): RemoveMessage {
  const { generation } = deps;
  /** Removals that once got no answer, by task: whoever asks again later learns that it was theirs. */
  const unanswered = new Set<string>();

  /** Answers whether the outbox had the message, and has it no more. */
  async function letGo(
    taskId: string,
    begun: number,
    isMeant: (write: ChatSend) => boolean = () => true,
  ): Promise<boolean> {
    const outbox = await deps.outbox().catch(() => undefined);
    const write = outbox && generation() === begun ? keptMessage(outbox, taskId) : undefined;
    if (!outbox || !write || !isMeant(write)) return false;
    const { sessionId } = write.body;
    return outcomes.mark({ outbox, taskId, sessionId, generation: begun }, 'settled');
  }

  /** Without an answer it is asked for again: the words of what was taken out are nowhere else. */
  async function takeOut(sessionId: string, taskId: string, begun: number): Promise<RemoveOutcome> {
    for (let repeats = 0; ; repeats++) {
      if (generation() !== begun) throw new ChatError(t('errors.signed-out'));
      try {
        const status = await deps.deleteTask(sessionId, taskId);
        const outcome = removeOutcome(status);
        const mayBeOurs = unanswered.has(taskId) && outcome === 'ran';
        const isGone = mayBeOurs && (status === 'aborted' || !(await deps.taskKnown(sessionId, taskId)));
        return isGone ? 'removed' : outcome;
      } catch (failure) {
        if (!outcomeUnknown(failure)) throw failure;
        unanswered.add(taskId);
        const wait = PAUSES_MS[repeats];
        if (wait === undefined) throw failure;
        await pause(deps.schedule, wait);
      }
    }
  }

  return async (sessionId, taskId) => {
    const begun = generation();
    if (await letGo(taskId, begun, ({ failure }) => failure === 'refused')) {
      deps.onUpdate({ taskId, sessionId, status: 'aborted', text: '' });
      return 'removed';
    }
    const outcome = await takeOut(sessionId, taskId, begun);
    if (outcome === 'removed') await letGo(taskId, begun);
    return outcome;
  };
}
