import { type FocusEvent, type KeyboardEvent, useRef, useState } from 'react';
import { useLastWord } from '../page/last-word.ts';
import { isCommandKey } from '../platform.ts';
import styles from './editable-text.module.css';

interface EditableTextProps {
  value: string;
  /** Gets the trimmed text, when it is another one. Where it answers false the text stands there again, to be saved. */
  onCommit: (text: string) => unknown;
  /** What was typed there before and couldn't be saved. Whoever keeps that also gets the value that takes it back. */
  left?: () => string | undefined;
  className?: string;
  /** The field's name for assistive technology. */
  label: string;
  /** What it holds, for whoever looks for what was typed. */
  name?: string;
  placeholder?: string;
  /** Enter makes a new line instead of ending the edit. */
  multiline?: boolean;
  mayBeEmpty?: boolean;
  maxLength?: number;
  /** What stands in it isn't known yet. */
  readOnly?: boolean;
}

interface Draft {
  text: string;
  /** The value that it was made from. */
  of: string;
  /** What was handed on and hasn't come back as the value. */
  saving: readonly string[];
}

/** Reads as text in the font around it, is changed where it stands, and is saved when it is left. */
export function EditableText(props: EditableTextProps) {
  const { value, onCommit, className, label, name, placeholder, multiline, mayBeEmpty, maxLength, readOnly } =
    props;
  const [left] = useState(props.left);
  /** What stood there before something was typed that nobody has been handed yet. */
  const before = useRef(left === undefined ? undefined : value);
  /** What was handed over last: an answer to anything before it says nothing any more. */
  const newest = useRef<string>(undefined);
  /** Somebody keeps a text of this field that couldn't be saved. */
  const isKept = useRef(left !== undefined);
  const [draft, setDraft] = useState<Draft>({ text: left ?? value, of: value, saving: [] });
  if (draft.of !== value) setDraft(withValue(draft, value, before.current !== undefined));

  const text = draft.text.trim();
  const saved = draft.saving.at(-1);
  // The value may still be the one before a save: typing that again takes the save back.
  const isAsItWas = text === value.trim() && (saved ?? text) === text;
  // Whoever takes their typing back leaves what another device has written meanwhile.
  const isTakenBack = text === before.current?.trim();
  const isSame = isAsItWas || isTakenBack || (text === '' && !mayBeEmpty);

  function commit(event: FocusEvent) {
    // Somebody who only turns to another window comes back to the text as they left it.
    const goesOn = document.activeElement === event.currentTarget;
    if (isSame && goesOn) return;
    before.current = undefined;
    if (isSame) {
      setDraft({ ...draft, text: saved ?? value });
      takeBack();
      return;
    }
    const saving = saved === text ? draft.saving : [...draft.saving, text];
    const shown = goesOn ? draft.text : text;
    setDraft({ text: shown, of: value, saving });
    void handOver(shown);
  }

  async function handOver(shown: string) {
    newest.current = text;
    const isRefused = (await onCommit(text)) === false;
    if (newest.current !== text) return;
    isKept.current = isRefused && props.left !== undefined;
    if (!isRefused) return;
    // What has been typed since stays.
    const isTyped = before.current !== undefined;
    before.current = value;
    setDraft((latest) => ({ ...latest, text: isTyped ? latest.text : shown, saving: [] }));
  }

  function takeBack() {
    if (isKept.current) onCommit(value);
    isKept.current = false;
  }

  // A key can close the tab, or the window, around the field: it is then left without a word.
  useLastWord(() => {
    if (before.current !== undefined) {
      if (isSame) takeBack();
      else onCommit(text);
    }
    before.current = undefined;
  });

  function press(event: KeyboardEvent<HTMLTextAreaElement>) {
    if (event.nativeEvent.isComposing) return;
    const endsLine = event.key === 'Enter' && !multiline && !event.shiftKey && !isCommandKey(event);
    if (event.key !== 'Escape' && !endsLine) return;
    // Taken, so that Escape doesn't also close the pane around the field.
    event.preventDefault();
    event.currentTarget.blur();
  }

  return (
    <textarea
      className={className ? `${styles.text} ${className}` : styles.text}
      rows={1}
      spellCheck
      aria-label={label}
      name={name}
      placeholder={placeholder}
      maxLength={maxLength}
      readOnly={readOnly}
      value={draft.text}
      onChange={(event) => {
        before.current ??= draft.text;
        setDraft({ ...draft, text: event.target.value });
      }}
      onBlur={commit}
      onKeyDown={press}
    />
  );
}

/** What comes back from the field's own save says nothing new, and what another device wrote wipes no typing. */
function withValue({ text, saving }: Draft, value: string, isTyped: boolean): Draft {
  const own = saving.indexOf(value);
  return own < 0
    ? { text: isTyped ? text : value, of: value, saving: [] }
    : { text, of: value, saving: saving.slice(own + 1) };
}
