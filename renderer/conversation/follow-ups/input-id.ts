import { recipientKey } from '../../composer/recipients/recipient.ts';
import { draftIdentity } from '../../composer/sending/draft-identity.ts';
import type { PlannedDraft } from '../../composer/sending/plan-send.ts';
import { attemptFor, recipientAttempt } from '../../composer/sending/send-attempts.ts';
import { recordCoreObservation, type UsageBridge } from '../../kit/data/core-usage.ts';

/** Every try of the same draft has the same id, so that it is asked and counted once. */
export function inputIdOf(
  draftKey: string,
  chatId: string | undefined,
  { words, items, quote, to }: PlannedDraft,
): string {
  const identity = draftIdentity({
    words,
    items,
    quote,
    to: to && recipientKey(to),
    from: chatId ?? draftKey,
  });
  return recipientAttempt(attemptFor(draftKey, quote, identity), `noriva:${chatId ?? 'new'}`, words)
    .requestId;
}

/** Notes that the user asked the product AI something. */
export function recordInput(api: UsageBridge, inputId: string) {
  recordCoreObservation(api, { kind: 'input', inputId, feature: 'ask', source: 'desktop' });
}
