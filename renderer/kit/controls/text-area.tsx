import type { ComponentProps, KeyboardEvent } from 'react';
import { isCommandKey } from '../platform.ts';
import styles from './text-field.module.css';

interface TextAreaProps extends ComponentProps<'textarea'> {
  /** Names the field for assistive technology, and stands in it while it is empty. */
  label: string;
}

/** A text field for more than a line. Return makes a new one; with the command key it sends the form around the field. */
export function TextArea({ label, ...rest }: TextAreaProps) {
  return (
    <textarea placeholder={label} onKeyDown={sendForm} {...rest} className={styles.area} aria-label={label} />
  );
}

/** The `ref` of a field that one begins to write in: what stands in it already goes on at its end, not before it. */
export function writeOn(field: HTMLTextAreaElement | null): void {
  field?.focus();
  field?.setSelectionRange(field.value.length, field.value.length);
}

function sendForm(event: KeyboardEvent<HTMLTextAreaElement>) {
  if (!isCommandEnter(event)) return;
  // As Return does in a field of one line: a button that can't be pressed sends nothing.
  event.currentTarget.form?.querySelector<HTMLElement>('[type="submit"]')?.click();
}

/** What saves a text of several lines. Held down, it would save again and again. */
export function isCommandEnter(event: KeyboardEvent): boolean {
  const { key, repeat, nativeEvent } = event;
  return key === 'Enter' && isCommandKey(event) && !repeat && !nativeEvent.isComposing;
}
