/**
 * The draft of a message box as it is kept beyond its page: its words with their pills, what it carries, to whom it
 * goes and what it replies to.
 */
import { createListeners } from '../../../main/base/listeners.ts';
import type { DraftKind } from '../../kit/page/kept-drafts.ts';
import type { Recipient } from '../recipients/recipient.ts';
import { clearRecipients, readRecipients, storeRecipients } from '../recipients/recipient-store.ts';
import type { ReplyTarget } from '../replies/reply-target.ts';
import {
  type KeptAttempt,
  keptAttempt,
  restoreAttempt,
  subscribeAttempts,
  wasLeftAs,
} from '../sending/send-attempts.ts';
import { stripId } from './carried-item.ts';
import {
  draftKeys,
  forgetDrafts,
  NO_DRAFT,
  readDraft,
  readQuote,
  storeDraft,
  subscribeDrafts,
  writeDraft,
  writeQuote,
} from './draft-store.ts';
import { outlivesPage, withBytes } from './pasted-pictures.ts';
import { ALL_MARKS, idOf, isMentionId, MENTION_MARK, marksIn, pillMark, stripMarks } from './pill-marks.ts';
import { isHeld, isSending } from './send-holds.ts';
import { afterWords } from './sent-words.ts';
import type { StripItem } from './strip-entry.ts';
import { readItems, stripKeys, subscribeStrips, writeItems } from './strip-store.ts';
import {
  type DraftOwner,
  forgetUnsentDrafts,
  ownerOfDraft,
  restoreOwner,
  standingKey,
} from './unsent-drafts.ts';

interface KeptDraft {
  text: string;
  /** The id of each pill by its mark: the next page gives other marks. */
  pills: Record<string, string | undefined>;
  items: StripItem[];
  recipients: readonly Recipient[];
  quote?: ReplyTarget;
  owner?: DraftOwner;
  /** Sent again untouched, it must not arrive twice. */
  attempt?: KeptAttempt;
}

/** By draft, the words that the core has and that still stand in their field. */
const left = new Map<string, string>();
const changed = createListeners<[atOnce?: true]>();

/** For words that have come back, and are about to be forgotten where they were kept until then. */
export const keepDraftsNow = () => changed.tell(true);

/**
 * For an answer, which goes under no id of its draft: brought back by a new page, it could be sent a second time. Whoever
 * sends it clears the field afterwards.
 */
export function leftToCore<Result>(key: string, words: string, sending: Promise<Result>): Promise<Result> {
  left.set(key, words);
  changed.tell();
  return sending
    .finally(() => left.delete(key))
    .catch((failure) => {
      changed.tell();
      throw failure;
    });
}

/**
 * A page may end before it hears that its message has arrived. The next one finds the words in the field, and lets go of
 * them when the chat shows this task.
 */
export function letGoOfArrived(key: string, taskId: string) {
  if (isSending(key) || !wasLeftAs(key, taskId)) return;
  clearRecipients(key);
  writeItems(key, []);
  writeQuote(key, undefined);
  writeDraft(key, '');
}

export const messageDrafts: DraftKind = {
  name: 'message',
  subscribe(listener) {
    const ends = [subscribeDrafts, subscribeStrips, changed.add].map((subscribe) => subscribe(listener));
    ends.push(subscribeAttempts(() => listener(true)));
    return () => {
      for (const end of ends) end();
    };
  },
  *written() {
    for (const key of new Set([...draftKeys(), ...stripKeys()])) {
      const draft = keptForm(key);
      if (isWorthKeeping(draft)) yield [key, JSON.stringify(draft, withoutBytes)];
    }
  },
  has: (key) => !left.has(key) && isWrittenIn(key),
  restore: (key, draft, others = new Map()) => restore(key, JSON.parse(draft), others),
  fits(key, draft) {
    const { owner }: KeptDraft = JSON.parse(draft);
    // Led to another key, a composer that is open would lose what is typed in it.
    return standingKey(key, owner) === key && !isHeld(key) && !isWrittenIn(key);
  },
  forget() {
    forgetUnsentDrafts();
    forgetDrafts();
  },
};

/** Also without words, there is something that Send would take. */
export function isWrittenIn(key: string): boolean {
  return readDraft(key) !== NO_DRAFT || readItems(key).length > 0 || readQuote(key) !== undefined;
}

function keptForm(key: string): KeptDraft {
  const draft = readDraft(key);
  const words = left.get(key);
  const text = words === undefined ? draft.text : afterWords(draft.text, words);
  return {
    text,
    pills: Object.fromEntries(marksIn(text).map((mark) => [mark, idOf(mark)])),
    items: readItems(key).filter(outlivesPage),
    recipients: readRecipients(key),
    quote: readQuote(key),
    owner: ownerOfDraft(key),
    attempt: keptAttempt(key),
  };
}

/** Recipients and picks alone come from the screen that opened the message box, and will come again. */
function isWorthKeeping({ text, items, quote }: KeptDraft): boolean {
  return stripMarks(text).trim() !== '' || items.some(({ kind }) => kind !== 'pick') || quote !== undefined;
}

/** They are kept for themselves. */
const withoutBytes = (_: string, value: unknown) => (value instanceof Uint8Array ? undefined : value);

function restore(
  key: string,
  { text, pills, items, recipients, quote, owner, attempt }: KeptDraft,
  others: ReadonlyMap<string, string>,
) {
  const renamed = new Map<string | undefined, string>();
  const restored = withBytes(items, others).map((item) => {
    // This page counts its items anew; a pick is named for what it stands for, and a picture for where its bytes are.
    const id = item.kind === 'pick' || item.kind === 'pasted' ? item.id : stripId();
    renamed.set(item.id, id);
    return { ...item, id };
  });
  const markNow = (mark: string) => {
    const id = pills[mark];
    const idNow = isMentionId(id) ? id : renamed.get(id);
    if (idNow !== undefined) return pillMark(idNow);
    return mark === MENTION_MARK ? mark : '';
  };

  if (owner) restoreOwner(key, owner);
  writeItems(key, restored);
  storeRecipients(key, recipients);
  writeQuote(key, quote);
  storeDraft(key, text.replace(ALL_MARKS, markNow));
  if (attempt) restoreAttempt(key, attempt);
}
