import {
  type ClipboardEvent,
  type KeyboardEvent,
  type Ref,
  useImperativeHandle,
  useLayoutEffect,
  useReducer,
  useRef,
  useState,
} from 'react';
import { FieldContent } from './field-content.tsx';
import { createFieldEditor, type FieldHandle, type FieldOwner } from './field-editor.ts';
import styles from './inline-field.module.css';
import type { InlinePill } from './inline-pill.ts';

export interface InlineFieldProps extends Omit<FieldOwner, 'isLocked'> {
  /** The draft, with the marks of its pills. */
  text: string;
  mentions?: readonly InlinePill[];
  /** A mention pill that names no recipient; it counts only without `mentions`. */
  mention?: InlinePill;
  items?: readonly InlinePill[];
  label: string;
  placeholder?: string;
  /** Stands faint after the text. */
  hint?: string;
  readOnly?: boolean;
  disabled?: boolean;
  handle?: Ref<FieldHandle>;
  /** These two come first: what they cancel, the field leaves alone. */
  onKeyDown?: (event: KeyboardEvent) => void;
  onPaste?: (event: ClipboardEvent) => void;
}

/** The text field of every composer: words with pills among them, a little Markdown, and a history of its own. */
export function InlineField(props: InlineFieldProps) {
  const { text, mention, mentions = mention ? [mention] : [], items = [], readOnly, disabled } = props;
  const isLocked = Boolean(readOnly || disabled);
  const owner = useRef({ ...props, isLocked });
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const [editor] = useState(() => createFieldEditor(() => owner.current, redraw));
  useImperativeHandle(props.handle, () => editor.handle, [editor]);

  const given = { text, mentions, items };
  const { document, drawing, generation, isEmpty } = editor.drawingFor(given);
  useLayoutEffect(() => {
    owner.current = { ...props, isLocked };
    editor.drawn(document, drawing, given);
  });

  return (
    // biome-ignore lint/a11y/useSemanticElements: a text area can't hold pills
    <div
      ref={editor.attach}
      className={styles.field}
      role="textbox"
      aria-multiline
      aria-label={props.label}
      aria-placeholder={props.placeholder}
      aria-readonly={readOnly || undefined}
      aria-disabled={disabled || undefined}
      data-empty={isEmpty || undefined}
      // Where more than plain text can be written, React looks for the caret at each drawing of anything, node by node.
      contentEditable={isLocked ? false : 'plaintext-only'}
      suppressContentEditableWarning
      spellCheck
      tabIndex={disabled ? -1 : 0}
      onKeyDown={(event) => {
        props.onKeyDown?.(event);
        if (!event.defaultPrevented && !event.nativeEvent.isComposing) editor.press(event);
      }}
      onPaste={(event) => {
        props.onPaste?.(event);
        if (!event.defaultPrevented) editor.paste(event);
      }}
      onCopy={editor.copy}
      onCut={editor.cut}
    >
      <FieldContent key={generation} {...drawing} hint={props.hint} onRemove={editor.removePill} />
    </div>
  );
}
