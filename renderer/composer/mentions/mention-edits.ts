/** What addressing a draft does to its text. */
import { mentionAt, mentionWords } from '../draft/mention-words.ts';
import type { Span } from '../draft/pill-marks.ts';
import {
  idsIn,
  isMentionId,
  isMentionMark,
  MENTION_MARK,
  mentionPillId,
  pillMark,
} from '../draft/pill-marks.ts';
import { reconcile } from '../draft/reconcile.ts';
import type { FieldEdit } from '../field/field-model.ts';
import { type Recipient, recipientKey } from '../recipients/recipient.ts';

export function pillIdOf(recipient: Recipient): string {
  return mentionPillId(recipientKey(recipient));
}

/** The "@" word becomes the recipient's pill. Where a message has only one recipient, the former one's pill goes. */
export function withPill(
  text: string,
  { start, end }: Span,
  recipient: Recipient,
  max: number,
): { text: string; caret: number } {
  const mark = pillMark(pillIdOf(recipient));
  const goes = max > 1 ? (each: string) => each === mark || each === MENTION_MARK : isMentionMark;
  const cleared = (piece: string) => [...piece].filter((each) => !goes(each)).join('');
  const before = cleared(text.slice(0, start));
  const after = cleared(text.slice(end));
  return { text: before + mark + (/^\s/.test(after) ? '' : ' ') + after, caret: before.length + 2 };
}

/** The "@" word that this edit ended by typing a blank, together with that blank. */
export function endedWord(
  before: string,
  { text, caret, by }: FieldEdit,
): (Span & { name: string }) | undefined {
  if (by !== 'type' || text.length !== before.length + 1 || text[caret - 1] !== ' ') return undefined;
  const word = mentionWords(text).find(({ end }) => end === caret - 1);
  return word && { ...word, end: caret };
}

/** An "@" right behind a letter would open nothing. */
export function signAt(text: string, offset: number): string {
  return mentionAt(`${text.slice(0, offset)}@`, offset + 1) ? '@' : ' @';
}

/** The text with the pills of exactly these recipients, and the items that it had. */
export function addressedTo(text: string, recipients: readonly Recipient[]): string {
  const items = idsIn(text).filter((id) => !isMentionId(id));
  return reconcile(text, { mentions: recipients.map(pillIdOf), items });
}
