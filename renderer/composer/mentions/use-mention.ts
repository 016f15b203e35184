/**
 * The "@" of a composer: the list that offers recipients, names that turn into pills as they are typed, and at Send
 * the settling of who gets the message. Who can be addressed, and how, is the screen's to say.
 */
import { type KeyboardEvent, type ReactNode, useEffect, useLayoutEffect, useState } from 'react';
import { type RecipientSend, useRecipientSend } from '../delivery/use-recipient-send.ts';
import { useAwaitedCaret } from '../draft/awaited-caret.ts';
import { mentionAt } from '../draft/mention-words.ts';
import type { Span } from '../draft/pill-marks.ts';
import { pillMark } from '../draft/pill-marks.ts';
import { wordsOf } from '../draft/sent-words.ts';
import type { FieldEdit } from '../field/field-model.ts';
import type { FieldRef } from '../offers/use-active-option.ts';
import type { MentionSetup, MentionTarget } from '../recipients/mention-setup.ts';
import { cap, type Recipient, recipientKey } from '../recipients/recipient.ts';
import { readRecipients, writeRecipients } from '../recipients/recipient-store.ts';
import { addressedTo, endedWord, pillIdOf, signAt, withPill } from './mention-edits.ts';
import { isAvailable } from './mention-lines.ts';
import { mentionNamesIn, namedTarget, recipientOf, resolveMentions } from './mention-targets.ts';
import { useAddressing } from './use-addressing.ts';
import { useMentionList } from './use-mention-list.tsx';

export interface MentionOptions {
  /** Without it "@" is plain text, and stored recipients are ignored. */
  mention?: MentionSetup;
  key: string;
  draft: string;
  write: (text: string) => void;
  field: FieldRef;
  /** The screen keeps "@" as plain text for now. */
  hold?: boolean;
}

export interface Settled {
  /** Without the composer's own thread. */
  to: readonly Recipient[];
  words: string;
  addressed: readonly Recipient[];
  /** A typed name became a pill just now. */
  named: boolean;
}

export interface Mention extends Omit<RecipientSend, 'dismissError'> {
  addressed: readonly Recipient[];
  /** The field shows the recipients as pills. */
  picked: boolean;
  /** The other threads that Send goes to. */
  to: readonly Recipient[];
  /** An "@" can be started. */
  offered: boolean;
  begin: () => void;
  list: ReactNode;
  change: (edit: FieldEdit) => void;
  /** Answers whether the list took the key. */
  keyDown: (event: KeyboardEvent) => boolean;
  select: (caret: number) => void;
  settle: () => Settled;
}

export function useMention(options: MentionOptions): Mention {
  const { mention, key, draft, write, field, hold = false } = options;
  const { addressed, max, full, allowed, away } = useAddressing(key, mention?.here);
  const { dismissError, ...sending } = useRecipientSend(mention, key, addressed);
  const { caret, select, place } = useCaret(key, field);
  const pastedNames = usePastedNames(draft);
  const [dismissed, setDismissed] = useState<string>();
  if (dismissed !== undefined && dismissed !== draft) setDismissed(undefined);

  /** The setup, while another recipient can be named. */
  const naming = hold || full ? undefined : mention;
  const word = naming && draft !== dismissed ? mentionAt(draft, caret) : undefined;

  function pick(target: MentionTarget, span: Span, text: string) {
    if (!isAvailable(target)) return;
    const recipient = recipientOf(target);
    const others = addressed.filter((each) => recipientKey(each) !== recipientKey(recipient));
    const edited = withPill(text, span, recipient, max);
    writeRecipients(key, [...others, recipient], max);
    write(edited.text);
    place(edited.caret);
    dismissError();
  }

  function change(edit: FieldEdit) {
    const ended = naming && endedWord(draft, edit);
    const target =
      ended && !pastedNames.has(ended.name.toLowerCase()) && namedTarget(ended.name, naming, addressed);
    if (target) return pick(target, ended, edit.text);
    write(edit.text);
    select(edit.caret);
    if (edit.pasted === undefined) return;
    setDismissed(edit.text);
    for (const name of mentionNamesIn(edit.pasted)) pastedNames.add(name);
  }

  function begin() {
    const [start, end] = field.current?.selection() ?? [draft.length, draft.length];
    const sign = signAt(draft, start);
    if (field.current) field.current.replace(start, end, sign);
    else write(draft + sign);
    setDismissed(undefined);
    place(start + sign.length);
  }

  function settle(): Settled {
    const picked = allowed(addressed);
    const replace = (target: MentionTarget) => pillMark(pillIdOf(recipientOf(target)));
    const { words: text, added } = naming
      ? resolveMentions(draft, naming, picked, pastedNames, { max, replace })
      : { words: draft, added: [] };
    const named = added.length > 0;
    const recipients = named ? cap([...picked, ...added.map(recipientOf)], max) : picked;
    if (named) {
      writeRecipients(key, recipients, max);
      write(addressedTo(text, recipients));
    }
    return { to: away(recipients), words: wordsOf(text), addressed: readRecipients(key), named };
  }

  const listing = useMentionList({
    setup: naming,
    query: word?.query,
    addressed,
    field,
    pick: (target) => word && pick(target, { start: word.start, end: caret }, draft),
    dismiss: () => setDismissed(draft),
  });

  return {
    ...sending,
    ...listing,
    addressed,
    picked: mention !== undefined && addressed.length > 0,
    to: away(allowed(addressed)),
    offered: naming !== undefined && naming.choices.length + naming.threads.length > 0,
    begin,
    change,
    select,
    settle,
  };
}

function useCaret(key: string, field: FieldRef) {
  const [caret, select] = useState(0);
  const [placed, setPlaced] = useState<{ at: number }>();
  // Only once the field has drawn the text that the offset counts in.
  useLayoutEffect(() => {
    if (!placed) return;
    field.current?.setCaret(placed.at);
    field.current?.focus();
  }, [placed, field]);

  useAwaitedCaret(key, field);

  function place(at: number) {
    select(at);
    setPlaced({ at });
  }
  return { caret, select, place };
}

/** The "@" names that were pasted into the draft since it was last empty. */
function usePastedNames(draft: string): Set<string> {
  const [names] = useState(() => new Set<string>());
  const empty = draft === '';
  useEffect(() => {
    if (empty) names.clear();
  }, [empty, names]);
  return names;
}
