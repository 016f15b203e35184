import { type KeyboardEvent, useState } from 'react';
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
}

/** Reads as text in the font around it, is changed where it stands, and is saved when it is left. */
export function EditableText(props: EditableTextProps) {
  const { value, onCommit, className, label, placeholder, multiline, mayBeEmpty, maxLength } = props;
  const [draft, setDraft] = useState({ text: value, of: value });
  if (draft.of !== value) setDraft({ text: value, of: value });

  function commit() {
    const text = draft.text.trim();
    if (text === value.trim() || (text === '' && !mayBeEmpty)) setDraft({ text: value, of: value });
    else onCommit(text);
  }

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
      value={draft.text}
      onChange={(event) => setDraft({ text: event.target.value, of: value })}
      onBlur={commit}
      onKeyDown={press}
    />
  );
}
