import { type FocusEvent, type KeyboardEvent, useRef, useState } from 'react';
import { useLastWord } from '../page/last-word.ts';
import { isCommandKey } from '../platform.ts';
import styles from './editable-text.module.css';

interface EditableTextProps {
  value: string;
  /** Gets the trimmed text, when it is another one. */
  onCommit: (text: string) => void;
  className?: string;
  /** The field's name for assistive technology. */
  label: string;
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
  const { value, onCommit, className, label, placeholder, multiline, mayBeEmpty, maxLength, readOnly } =
    props;
  const [draft, setDraft] = useState<Draft>({ text: value, of: value, saving: [] });
  if (draft.of !== value) setDraft(withValue(draft, value));
  /** There is something that nobody has been handed yet. */
  const isTyped = useRef(false);

  const text = draft.text.trim();
  const saved = draft.saving.at(-1);
  // The value may still be the one before a save: typing that again takes the save back.
  const isAsItWas = text === value.trim() && (saved ?? text) === text;
  const isSame = isAsItWas || (text === '' && !mayBeEmpty);

  function commit(event: FocusEvent) {
    isTyped.current = false;
    // Somebody who only turns to another window comes back to the text as they left it.
    const goesOn = document.activeElement === event.currentTarget;
    if (isSame) {
      if (!goesOn) setDraft({ ...draft, text: saved ?? value });
      return;
    }
    const saving = saved === text ? draft.saving : [...draft.saving, text];
    setDraft({ text: goesOn ? draft.text : text, of: value, saving });
    onCommit(text);
  }

  // A key can close the tab, or the window, around the field: it is then left without a word.
  useLastWord(() => {
    if (isTyped.current && !isSame) onCommit(text);
    isTyped.current = false;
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
      placeholder={placeholder}
      maxLength={maxLength}
      readOnly={readOnly}
      value={draft.text}
      onChange={(event) => {
        isTyped.current = true;
        setDraft({ ...draft, text: event.target.value });
      }}
      onBlur={commit}
      onKeyDown={press}
    />
  );
}

/** What comes back from the field's own save says nothing new: by then the user may be typing on. */
function withValue({ text, saving }: Draft, value: string): Draft {
  const own = saving.indexOf(value);
  return own < 0
    ? { text: value, of: value, saving: [] }
    : { text, of: value, saving: saving.slice(own + 1) };
}
