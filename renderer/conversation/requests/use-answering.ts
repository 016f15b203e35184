import { useState } from 'react';
import type { AgentAnswer, AgentRequest } from '../../../main/conversation/events/agent-request.ts';
import { failureText } from '../../kit/data/failure-text.ts';
import { t } from '../../kit/translator.ts';
import { answeredTitle, type GivenAnswer } from './request-rules.ts';

export type OnAnswer = (answer: AgentAnswer) => Promise<unknown>;

/**
 * An answer counts as given at once, so that it can't be given twice, and is taken back when it couldn't be sent. It
 * names the payload that was on the screen, and allows no other.
 */
export function useAnswering(request: AgentRequest, onAnswer: OnAnswer | undefined) {
  const [outcome, setOutcome] = useState<{ of: string; decided?: string; failed?: string }>();
  const of = `${request.id}:${request.payloadHash}`;

  async function answer(given: GivenAnswer) {
    if (!onAnswer) return;
    setOutcome({ of, decided: answeredTitle(request, given) });
    try {
      await onAnswer({ ...given, payloadHash: request.payloadHash });
    } catch (error) {
      const failed = failureText(error, t('errors.answer-failed'));
      setOutcome((last) => (last?.of === of ? { of, failed } : last));
    }
  }

  const { decided, failed } = outcome?.of === of ? outcome : {};
  return { decided, failed, answer };
}
