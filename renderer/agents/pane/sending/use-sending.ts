import { useRef } from 'react';
import { agentDraftKey } from '../../../composer/draft/draft-keys.ts';
import { readQuote } from '../../../composer/draft/draft-store.ts';
import { planSend } from '../../../composer/sending/plan-send.ts';
import { answerRequest } from '../../../conversation/requests/answer-request.ts';
import { useApi } from '../../../kit/api.tsx';
import { useContextLayer } from '../../../kit/status/context-layer.ts';
import { t } from '../../../kit/translator.ts';
import type { AgentComposerProps, AgentDraft } from '../../composer/agent-composer.tsx';
import type { OpenThread } from '../use-thread.ts';
import { sendMessage } from './send-message.ts';

const WARM_MS = 30_000;

/** What becomes of the composer's words: an answer to what was asked, a message, or a command of the agent. */
export function useSending(
  thread: OpenThread,
): Pick<AgentComposerProps, 'onSend' | 'onCommand' | 'onTyping'> {
  const { sessionId, place, turns, replies, modify, notice } = thread;
  const api = useApi();
  const layer = useContextLayer();
  const warmedAt = useRef(Number.NEGATIVE_INFINITY);

  function send(draft: Parameters<typeof sendMessage>[1], interject?: true) {
    notice.say(undefined);
    return sendMessage({ api, sessionId, layer }, draft, { plansFirst: thread.plansFirst.active, interject });
  }

  async function sendDraft(draft: AgentDraft) {
    const answer = replies.answerFor(draft);
    if (answer) return answer(draft.words);
    const plan = planSend(
      { ...draft, quote: readQuote(agentDraftKey(sessionId)) },
      {
        open: turns.answerable,
        modify: modify.active ? turns.planRequest : undefined,
        steer: turns.steerable,
      },
    );
    if (plan.kind === 'send') return send(draft, plan.interject);
    if (plan.kind !== 'answer') return;
    if (plan.request.id === turns.planRequest?.id) modify.off();
    const outcome = await answerRequest(api, sessionId, plan.request, plan.answer);
    // The words stay in the field, from where they can go as a message.
    if (outcome === 'late') throw new Error(t('errors.answer-failed'));
  }

  function warm() {
    if (place.waits || Date.now() - warmedAt.current < WARM_MS) return;
    warmedAt.current = Date.now();
    // An agent that stays cold only starts a little later.
    api.agents.warm(sessionId).catch(() => {});
  }

  const takesCommands = !modify.active && !place.waits && !replies.replying?.target;
  return {
    onSend: sendDraft,
    onCommand: takesCommands ? (words) => send({ words, items: [] }) : undefined,
    onTyping: warm,
  };
}
