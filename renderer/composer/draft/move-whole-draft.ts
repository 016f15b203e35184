import { NO_RECIPIENTS, readRecipients, writeRecipients } from '../recipients/recipient-store.ts';
import { moveDraft } from './draft-store.ts';
import { isHeld } from './send-holds.ts';
import { moveStrip } from './strip-store.ts';

/** A conversation has got another key. Without their recipients, the words would go to somebody else. */
export function moveWholeDraft(from: string, to: string) {
  if (from === to || isHeld(from) || isHeld(to)) return;
  moveDraft(from, to);
  moveStrip(from, to);
  const recipients = readRecipients(from);
  if (recipients.length === 0) return;
  writeRecipients(to, recipients);
  writeRecipients(from, NO_RECIPIENTS);
}
