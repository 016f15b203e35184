/** A message's way to one of its recipients, through the operations of the screen. */
import type { OpenedSession } from '../../../main/agents/computer/computer-session.ts';
import { failureText } from '../../kit/data/failure-text.ts';
import { t } from '../../kit/translator.ts';
import type { CarriedItem } from '../draft/carried-item.ts';
import type { MentionSetup } from '../recipients/mention-setup.ts';
import { payloadOf, type Recipient, recipientKey } from '../recipients/recipient.ts';
import { type AttemptIds, recipientAttempt, type SendAttempt } from '../sending/send-attempts.ts';
import type { Entry } from './prepare.ts';

/** The composer that a message leaves. */
export interface Sender {
  setup: MentionSetup;
  key: string;
  groupChat: boolean;
  openSession: (session: OpenedSession) => Promise<{ sessionId: string }>;
}

/** One try, as all its recipients share it. */
export interface Delivery extends Sender {
  attempt: SendAttempt;
  /** How many recipients the message had at its first try. */
  total: number;
  words: string;
  items: readonly CarriedItem[];
  sourceRoom?: string;
  dispatch: () => void;
  /** False once its author has signed out: what is left of it must not go under the next account. */
  isSameAccount: () => boolean;
}

export type Outcome = { outcome: 'sent' } | { outcome: 'cancelled' } | { outcome: 'failed'; error: string };

export async function deliver(delivery: Delivery, { addressed, held }: Entry): Promise<Outcome> {
  const { setup, attempt, words, items, sourceRoom, dispatch } = delivery;
  if (!delivery.isSameAccount()) return { outcome: 'cancelled' };
  const ids = idsOf(delivery, addressed);
  try {
    if (held.kind === 'new') {
      return { outcome: (await setup.onStart(held, words, ids, items, dispatch)) ? 'sent' : 'cancelled' };
    }
    const mentions = attempt.frozenMentions?.length ? attempt.frozenMentions : undefined;
    dispatch();
    await setup.onSendThread(held, words, ids, items, attempt.sentDraft, mentions, sourceRoom);
    return { outcome: 'sent' };
  } catch (failure) {
    return failed(failure);
  }
}

export function idsOf({ attempt, items, total }: Delivery, recipient: Recipient): AttemptIds {
  return recipientAttempt(attempt, recipientKey(recipient), payloadOf(recipient, items, total));
}

export function failed(failure: unknown): Outcome {
  return { outcome: 'failed', error: failureText(failure, t('chat.mention-failed')) };
}
