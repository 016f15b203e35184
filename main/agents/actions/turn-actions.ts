/** What the user decides about one turn of an agent. The conversation is read again, and shows what came of it. */
import { t } from '../../../catalogs/app-language.ts';
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import {
  isStatus,
  isTurnedDown,
  outcomeUnknown,
  refusalCode,
} from '../../account/back-end/quarro-api-error.ts';
import type { AgentAnswer } from '../../conversation/events/agent-request.ts';
import { isLive } from '../../conversation/events/agent-turn.ts';
import {
  type ConversationMessage,
  decisionsOn,
  turnsOf,
} from '../../conversation/message-list/conversation-message.ts';
import type { Library } from '../../library/library.ts';
import { AgentsError, failedTo, logFailure } from '../agents-error.ts';
import type { DesktopCore } from '../daemon/desktop-core.ts';
import type { AnswerOutcome, StopOptions, StopOutcome } from '../messages/agent-send.ts';
import { MAY_HAVE_LANDED } from '../messages/kept-send.ts';

export interface TurnActionsDeps {
  api: Pick<
    QuarroApi,
    | 'stopAgentTask'
    | 'remindAgentTask'
    | 'tryNowAgentTask'
    | 'stopAgentBackground'
    | 'redeliverAgentTask'
    | 'answerAgentRequest'
  >;
  core: Pick<DesktopCore, 'answerRequest'>;
  library: Pick<Library, 'getAgentConversation'>;
  /** Never fails. */
  refresh: (sessionId: string) => Promise<unknown>;
}

export interface TurnActions {
  stop: (sessionId: string, taskId: string, options?: StopOptions) => Promise<StopOutcome>;
  /** When the usage limit is over that the turn waits for. */
  remind: (sessionId: string, taskId: string) => Promise<void>;
  tryNow: (sessionId: string, taskId: string) => Promise<void>;
  /** Whether the task is being stopped. */
  stopBackground: (sessionId: string, taskId: string) => Promise<boolean>;
  redeliver: (sessionId: string, taskId: string) => Promise<void>;
  /** `own`: the product AI asks, of whose requests the daemon knows nothing. */
  answer: (
    sessionId: string,
    requestId: string,
    answer: AgentAnswer,
    own?: boolean,
  ) => Promise<AnswerOutcome>;
}

/** As far as anybody knows, the computer that asks didn't get the answer, and goes on asking. */
const NOT_PASSED_ON: readonly unknown[] = ['device_offline', ...MAY_HAVE_LANDED];

export function createTurnActions({ api, core, library, refresh }: TurnActionsDeps): TurnActions {
  /** The last answer that may have arrived although nobody said so. */
  let doubted: string | undefined;

  /** As they stand at the back end now. */
  async function messagesOf(sessionId: string): Promise<ConversationMessage[]> {
    await refresh(sessionId);
    const conversation = await library.getAgentConversation(sessionId).catch(() => undefined);
    return conversation && conversation.provider !== 'tovra' ? conversation.messages : [];
  }

  async function isOver(sessionId: string, taskId: string): Promise<boolean> {
    return turnsOf(await messagesOf(sessionId)).some(
      (turn) => turn.taskId === taskId && !isLive(turn.status) && turn.stopConfirmed !== false,
    );
  }

  /** By a computer: what was said on the phone is another answer. */
  async function isAnswered(sessionId: string, requestId: string): Promise<boolean> {
    const decisions = decisionsOn(await messagesOf(sessionId), requestId);
    return decisions.some(({ outcome, surface = 'mac' }) => outcome !== 'not_answered' && surface === 'mac');
  }

  async function answerAtBackEnd(
    sessionId: string,
    requestId: string,
    answer: AgentAnswer,
  ): Promise<AnswerOutcome> {
    const given = JSON.stringify([requestId, answer]);
    try {
      await api.answerAgentRequest(requestId, answer);
      return undefined;
    } catch (cause) {
      // It was answered elsewhere, or its turn is over.
      if (isStatus(cause, 409) && !NOT_PASSED_ON.includes(refusalCode(cause)))
        return ('answers' in answer || answer.text) && given !== doubted ? 'late' : undefined;
      if (outcomeUnknown(cause) || MAY_HAVE_LANDED.includes(refusalCode(cause))) {
        doubted = given;
        // Given once more when nothing is asked any more, the same words would be a message.
        if (await isAnswered(sessionId, requestId)) return undefined;
      }
      if (refusalCode(cause) === 'invalid_answer')
        throw new AgentsError(t('errors.answer-invalid'), { cause });
      throw failedTo('answer a request', cause, t('errors.answer-failed'));
    }
  }

  return {
    async stop(sessionId, taskId, options) {
      const outcome = await api.stopAgentTask(taskId, options).then(
        () => undefined,
        async (failure): Promise<StopOutcome> => {
          if (isStatus(failure, 409) && refusalCode(failure) === 'message_started') return 'started';
          // It has ended just now, or a first press has stopped it. Words that are taken back are another matter.
          const isStop = isTurnedDown(failure) && !('withdraw' in { ...options });
          if (isStop && (await isOver(sessionId, taskId))) return undefined;
          throw failedTo('stop a task', failure, t('errors.agent-stop-failed'));
        },
      );
      void refresh(sessionId);
      return outcome;
    },

    async remind(sessionId, taskId) {
      await api.remindAgentTask(taskId).catch((failure) => {
        const isPast = isStatus(failure, 409);
        const text = t(isPast ? 'agent.refused.reminder-past' : 'agent.refused.reminder-failed');
        throw failedTo('set a reminder', failure, text);
      });
      void refresh(sessionId);
    },

    async tryNow(sessionId, taskId) {
      await api.tryNowAgentTask(taskId).catch((cause) => {
        logFailure('try a held message now', cause);
        if (!isStatus(cause, 409)) throw new AgentsError(t('agent.refused.not-sent-now'), { cause });
      });
      void refresh(sessionId);
    },

    async stopBackground(sessionId, taskId) {
      try {
        return (await api.stopAgentBackground(sessionId, [taskId])).stopping.includes(taskId);
      } catch (failure) {
        throw failedTo('stop a background task', failure, t('errors.agent-stop-failed'));
      }
    },

    async redeliver(sessionId, taskId) {
      await api.redeliverAgentTask(taskId).catch((failure) => {
        throw failedTo('deliver an event again', failure, t('errors.redeliver-failed'));
      });
      void refresh(sessionId);
    },

    async answer(sessionId, requestId, answer, own) {
      const isTakenHere = !own && core.answerRequest(requestId, answer);
      const outcome = isTakenHere ? undefined : await answerAtBackEnd(sessionId, requestId, answer);
      void refresh(sessionId);
      return outcome;
    },
  };
}
