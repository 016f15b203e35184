import { type ClipboardEvent, type KeyboardEvent, useLayoutEffect, useRef, useState } from 'react';
import { Button } from '../../kit/controls/button.tsx';
import { isCommandEnter, TextArea, writeOn } from '../../kit/controls/text-area.tsx';
import { TextField } from '../../kit/controls/text-field.tsx';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { t } from '../../kit/translator.ts';
import styles from './text-editor.module.css';

interface TextEditorProps {
  label: string;
  initial: string;
  placeholder?: string;
  maxLength: number;
  multiline?: boolean;
  /** Why the text couldn't be saved. */
  error?: string;
  saving?: boolean;
  /** Saving nothing clears what there was. */
  allowEmptySave?: boolean;
  /** What was written here before, and neither saved nor given up. */
  left?: () => string | undefined;
  onWrite?: (text: string) => void;
  /** Gets the text without the blanks around it. */
  onSave: (text: string) => void;
  onCancel: () => void;
}

/** A text of the settings, changed where it stands. */
export function TextEditor(props: TextEditorProps) {
  const { label, initial, placeholder, maxLength, multiline = false, error } = props;
  const { saving = false, allowEmptySave = false, onSave, onCancel } = props;
  const [text, setText] = useState(() => props.left?.() ?? initial);
  const write = (next: string) => {
    setText(next);
    props.onWrite?.(next);
  };
  const editor = useRef<HTMLDivElement>(null);
  const trimmed = text.trim();
  // What couldn't be saved may be saved as it is the next time.
  const isUnsaved = error !== undefined || trimmed !== initial.trim();
  const savable = !saving && isUnsaved && (allowEmptySave || trimmed !== '');

  // It may open at the end of a page, and grow there by what is wrong.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the error changes its height
  useLayoutEffect(() => {
    editor.current?.scrollIntoView({ block: 'nearest' });
  }, [error]);
  useLayoutEffect(() => (editor.current ? handFocusOn(editor.current) : undefined), []);

  function press(event: KeyboardEvent) {
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'Escape') {
      // It is for the editor alone: the settings would step back on it.
      event.preventDefault();
      event.stopPropagation();
      if (!saving) onCancel();
    } else if (isCommandEnter(event) || (event.key === 'Enter' && event.target instanceof HTMLInputElement)) {
      event.preventDefault();
      if (savable) onSave(trimmed);
    }
  }

  const field = { label, placeholder, maxLength, value: text, disabled: saving, autoFocus: true };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys are those of the field and its buttons
    <div ref={editor} className={styles.editor} onKeyDown={press}>
      {multiline ? (
        <TextArea {...field} ref={writeOn} rows={5} onChange={(event) => write(event.currentTarget.value)} />
      ) : (
        <TextField
          {...field}
          // What was left may be saved as it is, or another text typed in its place.
          onFocus={(event) => props.left?.() && event.currentTarget.select()}
          onPaste={pasteAsLine}
          onChange={(event) => write(event.currentTarget.value)}
        />
      )}
      {error && <InlineError>{error}</InlineError>}
      <footer>
        <span>
          {text.length}/{maxLength}
        </span>
        <Button kind="quiet" size="small" disabled={saving} onClick={onCancel}>
          {t('common.cancel')}
        </Button>
        <Button kind="primary" size="small" disabled={!savable} onClick={() => onSave(trimmed)}>
          {t('common.save')}
        </Button>
      </footer>
    </div>
  );
}

/** Once the editor is gone, whoever works by keyboard goes on with the control that has come in its place. */
function handFocusOn(editor: Element) {
  const section = editor.closest('section');
  const controls = () => [...(section?.querySelectorAll<HTMLElement>('button, input, textarea') ?? [])];
  return () => {
    if (!editor.contains(document.activeElement)) return;
    const place = controls().findIndex((control) => editor.contains(control));
    queueMicrotask(() => {
      if (document.activeElement === document.body) controls()[place]?.focus();
    });
  };
}

/** The browser would make a blank of every line break, so that an empty line leaves two. */
function pasteAsLine(event: ClipboardEvent) {
  const pasted = event.clipboardData.getData('text/plain');
  if (!/[\r\n]/.test(pasted)) return;
  event.preventDefault();
  document.execCommand('insertText', false, pasted.replace(/[\r\n]+/g, ' '));
}
