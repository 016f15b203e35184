/** To whom a message goes when it leaves the thread that it is written in. */
import type { ComputerSession } from '../../../main/agents/computer/computer-session.ts';
import { COMPOSITION_LIMITS } from '../../../main/conversation/contract/limits.ts';
import type { ConversationAgent } from '../../../main/conversation/threads/agent-providers.ts';
import type { MarkedProvider } from '../../kit/marks/agent-mark.tsx';
import { providerNameOf } from '../../kit/threads/agent-names.ts';
import type { RecipientPick } from '../../kit/threads/recipients.ts';
import { computerRowId } from '../../kit/threads/session-keys.ts';

export interface NewRecipient {
  kind: 'new';
  provider: MarkedProvider;
  name: string;
}

export interface ThreadRecipient {
  kind: 'thread';
  sessionId: string;
  provider: MarkedProvider;
  title: string;
}

export interface ComputerRecipient {
  kind: 'computer';
  session: ComputerSession;
  provider: ConversationAgent;
  title: string;
  /** Once the session was opened as a conversation. */
  sessionId?: string;
}

export type Recipient = NewRecipient | ThreadRecipient | ComputerRecipient;

export const MAX_RECIPIENTS = COMPOSITION_LIMITS.recipients;

export const newThreadKey = (provider: string) => `new:${provider}`;
export const ongoingThreadKey = (sessionId: string) => `thread:${sessionId}`;

/** A computer's session keeps its key when it is opened. */
export function recipientKey(recipient: Recipient): string {
  if (recipient.kind === 'new') return newThreadKey(recipient.provider);
  return recipient.kind === 'thread'
    ? ongoingThreadKey(recipient.sessionId)
    : computerRowId(recipient.session);
}

export function recipientFromPick(pick: RecipientPick): Recipient {
  if (pick.kind === 'thread') {
    const { sessionId, provider, title } = pick.thread;
    return { kind: 'thread', sessionId, provider, title };
  }
  const provider = pick.kind === 'agent' ? pick.provider : 'noriva';
  return { kind: 'new', provider, name: providerNameOf(provider) };
}

/** The recipients that a message may have: each once, at its first place; of too many, the newest. */
export function cap(list: readonly Recipient[], max: number = MAX_RECIPIENTS): Recipient[] {
  const keys = list.map(recipientKey);
  return list.filter((recipient, index) => keys.indexOf(recipientKey(recipient)) === index).slice(-max);
}

/** Recipients with the same payload key get the very same message, under one id. */
export function payloadOf(recipient: Recipient, items: readonly unknown[], total: number): string {
  if (recipient.provider === 'tovra' && total > 1) return `tovra:${recipientKey(recipient)}`;
  if (recipient.provider === 'noriva' && total === 1 && items.length > 0) {
    return `noriva:${recipientKey(recipient)}`;
  }
  return 'words';
}
