/** A withdrawn message joins whatever was written into the draft since. */
import { type CarriedItem, sameThing } from '../../composer/draft/carried-item.ts';
import { readDraft, readQuote, writeDraft, writeQuote } from '../../composer/draft/draft-store.ts';
import { keepDraftsNow } from '../../composer/draft/message-drafts.ts';
import { ALL_MARKS, idOf, pillMark, stripMarks } from '../../composer/draft/pill-marks.ts';
import { restoreInline } from '../../composer/draft/reconcile.ts';
import { fitted } from '../../composer/draft/strip-entry.ts';
import { heldOf, putFirst, replaceInStrip } from '../../composer/draft/strip-store.ts';
import type { WithdrawnDraft } from './withdrawn-draft.ts';

export function fitsBack(key: string, { items, quote }: Omit<WithdrawnDraft, 'text'>): boolean {
  const held = heldOf(key);
  const all = [...held, ...items.filter((item) => !heldAs(held, item))];
  const answered = readQuote(key);
  const repliesToAnother = answered && quote && answered.messageId !== quote.messageId;
  return fitted(all).refused.length === 0 && !repliesToAnother;
}

/** Whether the words of a message stand in the draft, and nothing else. */
export function showsWords(key: string, { text }: Pick<WithdrawnDraft, 'text'>): boolean {
  return stripMarks(readDraft(key).text) === stripMarks(text);
}

/** Without `words`, these still stand in the draft, and only their pills go back between them. */
export function putBack(key: string, { text, items, quote }: WithdrawnDraft, words = true) {
  const typed = readDraft(key).text;
  replaceInStrip(key, items);
  putFirst(key, items);

  const held = heldOf(key);
  const marked = text.replace(ALL_MARKS, (mark) => {
    const item = items.find(({ id }) => id === idOf(mark));
    const carried = item && heldAs(held, item);
    return carried ? pillMark(carried.id) : mark;
  });
  writeDraft(key, restoreInline(typed, marked, words));
  if (quote && !readQuote(key)) writeQuote(key, quote);
  keepDraftsNow();
}

/** The draft may carry the same thing already, under an id of its own. */
function heldAs(held: readonly CarriedItem[], item: CarriedItem): CarriedItem | undefined {
  return held.find((other) => other.id === item.id || sameThing(other, item));
}
