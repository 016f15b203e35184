import { useEffect } from 'react';
import type { AgentAnswer, AgentRequest } from '../../../../main/conversation/events/agent-request.ts';
import type { AgentTurn } from '../../../../main/conversation/events/agent-turn.ts';
import type { UserMessage } from '../../../../main/conversation/message-list/conversation-message.ts';
import { passCaret } from '../../../composer/draft/awaited-caret.ts';
import { agentDraftKey } from '../../../composer/draft/draft-keys.ts';
import { isWrittenIn } from '../../../composer/draft/message-drafts.ts';
import { answerRequest } from '../../../conversation/requests/answer-request.ts';
import type { TurnControl } from '../../../conversation/turn/status/turn-controls.ts';
import { resendable } from '../../../conversation/turn/status/turn-failure.ts';
import { bringBackLost } from '../../../conversation/withdrawal/lost-withdrawals.ts';
import { withdrawInto } from '../../../conversation/withdrawal/withdraw-into.ts';
import { withdrawnDraft, withItemNames } from '../../../conversation/withdrawal/withdrawn-draft.ts';
import { useApi } from '../../../kit/api.tsx';
import { useStableActions } from '../../../kit/page/use-stable-actions.ts';
import { t } from '../../../kit/translator.ts';
import { signsInHere } from '../../set-up/agent-readiness.ts';
import type { OpenThread } from '../use-thread.ts';

export type TurnActions = ReturnType<typeof useTurnActions>;

/** What can be done about a thread's turns and the messages that wait for one. The record stays the same. */
export function useTurnActions({ sessionId, conversation, place, turns, notice, signIn }: OpenThread) {
  const api = useApi();
  const { agents } = api;
  const { run } = notice;
  const { messages } = conversation;
  const key = agentDraftKey(sessionId);

  // At each drawing: the message may have gone before its withdrawal failed.
  useEffect(() =>
    bringBackLost(key, (taskId) => messages.some((each) => each.kind === 'user' && each.taskId === taskId)),
  );

  function signInFor(turn: AgentTurn) {
    const { provider } = conversation;
    const goesAgain = resendable(turn) && !turns.guestTasks.has(turn.taskId);
    if (signsInHere(provider, place.info))
      signIn.signIn(provider, goesAgain ? () => agents.retry(sessionId, turn.taskId) : undefined);
  }

  function perform(control: Exclude<TurnControl, 'sign_in'>, taskId: string) {
    switch (control) {
      case 'remind':
        return agents.remind(sessionId, taskId);
      case 'try_now':
        return agents.tryNow(sessionId, taskId);
      case 'continue':
        return agents.send(sessionId, 'Continue');
      case 'retry':
      case 'choose_folder':
        return agents.retry(sessionId, taskId);
      case 'stop':
      case 'cancel':
        return agents.stop(sessionId, taskId);
    }
  }

  async function takeBack(message: UserMessage) {
    const { taskId } = message;
    const take = async () => (await agents.stop(sessionId, taskId, { withdraw: true })) !== 'started';
    const draft = await withItemNames(api, withdrawnDraft(message));
    const outcome = await withdrawInto(key, taskId, draft, take);
    if (outcome === 'does-not-fit') notice.say(t('chat.queue.withdraw-does-not-fit'));
  }

  return useStableActions({
    control(turn: AgentTurn, control: TurnControl) {
      if (control === 'sign_in') signInFor(turn);
      else run(() => perform(control, turn.taskId));
    },
    answer(request: AgentRequest, answer: AgentAnswer) {
      // A typed answer takes its field along: the next words go to the agent without a click. Where a message is begun
      // already, a second Enter would send it.
      if (!isWrittenIn(key)) passCaret(key);
      return answerRequest(api, sessionId, request, answer);
    },
    /** The running turn makes way for it. */
    sendNow({ taskId }: UserMessage) {
      const { working } = turns;
      if (working) run(() => agents.stop(sessionId, working.taskId, { for: taskId }));
    },
    withdraw: (message: UserMessage) => run(() => takeBack(message)),
    redeliver: (taskId: string) => run(() => agents.redeliver(sessionId, taskId)),
    retryIn(threadIds: readonly string[], messageId: string) {
      for (const id of threadIds) run(() => agents.retry(id, messageId));
    },
    openInApp: () => run(() => agents.openInApp(sessionId)),
    say: notice.say,
  });
}
