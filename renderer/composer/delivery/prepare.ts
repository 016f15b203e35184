/** What must exist before a message leaves: a conversation for a computer's session, a thread that can be named. */
import { openableSession } from '../../kit/threads/session-keys.ts';
import { pillIdOf } from '../mentions/mention-edits.ts';
import type { NamedThread } from '../recipients/mention-setup.ts';
import {
  type ComputerRecipient,
  type NewRecipient,
  type Recipient,
  recipientKey,
  type ThreadRecipient,
} from '../recipients/recipient.ts';
import { readRecipients, storeRecipients } from '../recipients/recipient-store.ts';
import { type Delivery, failed, idsOf, type Outcome } from './deliver.ts';

/** A recipient on its way. */
export interface Entry {
  addressed: Recipient;
  /** Where the message really goes. */
  held: NewRecipient | ThreadRecipient;
  /** Absent while it still can go. */
  outcome?: Outcome;
}

export async function prepare(delivery: Delivery, addressed: Recipient): Promise<Entry> {
  if (addressed.kind === 'thread') return { addressed, held: addressed };
  const { provider } = addressed;
  const title = addressed.kind === 'new' ? addressed.name : addressed.title;
  const unmade: Entry = { addressed, held: { kind: 'new', provider, name: title } };
  // A thread that is the only recipient starts with the message itself.
  if (addressed.kind === 'new' && (delivery.total < 2 || !delivery.setup.onCreate)) return unmade;
  try {
    const sessionId = await threadFor(delivery, addressed);
    if (!sessionId) return { ...unmade, outcome: { outcome: 'cancelled' } };
    return { addressed, held: { kind: 'thread', sessionId, provider, title } };
  } catch (failure) {
    return { ...unmade, outcome: failed(failure) };
  }
}

/** Made once for an attempt. */
async function threadFor(delivery: Delivery, recipient: NewRecipient | ComputerRecipient) {
  const { attempt } = delivery;
  const key = recipientKey(recipient);
  attempt.resolvedThreads ??= new Map();
  const sessionId =
    attempt.resolvedThreads.get(key) ??
    (await (recipient.kind === 'new' ? create(delivery, recipient) : open(delivery, recipient)));
  if (sessionId) attempt.resolvedThreads.set(key, sessionId);
  return sessionId;
}

async function create(delivery: Delivery, recipient: NewRecipient): Promise<string | undefined> {
  const created = await delivery.setup.onCreate?.(recipient, idsOf(delivery, recipient), delivery.sourceRoom);
  return created ? created.sessionId : undefined;
}

/** The id goes onto the recipient as well, which outlives the attempt. */
async function open({ key, openSession }: Delivery, recipient: ComputerRecipient): Promise<string> {
  if (recipient.sessionId) return recipient.sessionId;
  const { sessionId } = await openSession(openableSession(recipient.session));
  storeRecipients(
    key,
    readRecipients(key).map((each) => (each === recipient ? { ...recipient, sessionId } : each)),
  );
  return sessionId;
}

/** Tovra can't be mentioned. */
export function mentionsOf(entries: readonly Entry[]): NamedThread[] {
  return entries.flatMap(({ addressed, held }) =>
    held.kind === 'thread' && held.provider !== 'tovra'
      ? { id: pillIdOf(addressed), sessionId: held.sessionId }
      : [],
  );
}
