/** What a press of Send does with a draft. Bare words may answer what was asked; anything more is a message. */
import { present } from '../../../main/base/values/stored-values.ts';
import { MAX_AGENT_ANSWER } from '../../../main/bridge/limits.ts';
import type { AgentAnswer, AgentRequest } from '../../../main/conversation/events/agent-request.ts';
import type { CarriedItem } from '../draft/carried-item.ts';
import type { Recipient } from '../recipients/recipient.ts';
import type { ReplyTarget } from '../replies/reply-target.ts';
import { saysSomething } from './quoted-words.ts';

export interface PlannedDraft {
  words: string;
  items: readonly CarriedItem[];
  quote?: ReplyTarget;
  to?: Recipient;
  recipients?: readonly Recipient[];
}

export interface SendState {
  /** A plan that the user chose to change. */
  modify?: AgentRequest;
  /** The question or plan that the running turn waits on. */
  open?: AgentRequest;
  /** The product AI has asked for words. */
  ask?: boolean;
  /** The running turn takes messages now. */
  steer?: boolean;
}

export type SendPlan =
  | { kind: 'empty' }
  | { kind: 'answer'; request: AgentRequest; answer: AgentAnswer }
  | { kind: 'ask'; words: string }
  | ({ kind: 'send'; interject?: true } & PlannedDraft);

export function planSend(draft: PlannedDraft, { modify, open, ask, steer }: SendState = {}): SendPlan {
  const { words, items, quote } = draft;
  const recipients = draft.recipients?.length ? draft.recipients : undefined;
  const to = recipients?.[0] ?? draft.to;

  if (!to && !quote && items.length === 0) {
    if (!saysSomething(words)) return { kind: 'empty' };
    const request = modify ?? open;
    const answer = request && wordsAnswer(request, words);
    if (answer) return { kind: 'answer', request, answer };
    if (ask) return { kind: 'ask', words };
  }
  const interject = (!to && steer) || undefined;
  return present<SendPlan>({ kind: 'send', to, recipients, words, items, quote, interject });
}

/** A pasted log is more than an answer can hold: it reaches the agent as a message. */
export function wordsAnswer(request: AgentRequest, words: string): AgentAnswer | undefined {
  if (!saysSomething(words) || words.length > MAX_AGENT_ANSWER) return undefined;
  const { kind, payloadHash, options, questions = [] } = request;
  if (kind === 'plan') {
    const deny = options.find((option) => option.kind === 'deny');
    return deny && { payloadHash, optionId: deny.id, text: words };
  }
  const [question] = questions;
  if (kind !== 'question' || !question || questions.length > 1) return undefined;
  return { payloadHash, answers: { [question.id]: [words] } };
}

export function sendable(draft: PlannedDraft): boolean {
  return planSend(draft).kind !== 'empty';
}
