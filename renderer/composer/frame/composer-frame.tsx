import { type MouseEvent, type ReactNode, type RefObject, useLayoutEffect, useState } from 'react';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { afterPress } from '../../kit/page/after-press.ts';
import { useElementWidth } from '../../kit/right-column/use-element-width.ts';
import type { AttachController } from '../attachments/attach-controller.ts';
import { AttachNotes } from '../attachments/attach-notes.tsx';
import type { FieldHandle } from '../field/field-editor.ts';
import styles from './composer-frame.module.css';
import { fitsPill } from './fits-pill.ts';

interface ComposerFrameProps {
  /** The draft and its field, which are measured. */
  text: string;
  field: RefObject<FieldHandle | null>;
  /** Its notes are shown here. */
  attach?: AttachController;
  /** Expanded whatever the text. */
  expanded?: boolean;
  /** Lists that open above the composer; they place themselves by the form. */
  lists?: ReactNode;
  /** What the message replies to. */
  quote?: ReactNode;
  error?: string;
  /** The field, and what stands at its end. */
  children: ReactNode;
  plus?: ReactNode;
  /** After the plus button. */
  offer?: ReactNode;
  /** Ends with the `SendButton`. */
  actions: ReactNode;
  onSubmit: () => void;
}

/** What every composer stands in: one line while the words fit, else a block with the buttons at its foot. */
export function ComposerFrame(props: ComposerFrameProps) {
  const { text, field, attach, lists, quote, error, children, plus, offer, actions, onSubmit } = props;
  const [form, setForm] = useState<HTMLFormElement | null>(null);
  const width = useElementWidth(form);
  const [fits, setFits] = useState(true);
  const holdsMore = Boolean(
    props.expanded || offer || quote || error || attach?.items.length || attach?.notes.length,
  );

  // biome-ignore lint/correctness/useExhaustiveDependencies: the text and the width are measured on the page
  useLayoutEffect(() => {
    if (!holdsMore) setFits(fitsPill(field.current?.element()));
  }, [field, holdsMore, text, width]);

  /** A button around the words may go with its press, or be off, and would take the next words along. */
  function keepWriting({ target }: MouseEvent) {
    const button = target instanceof Element ? target.closest('button') : null;
    afterPress(() => {
      const { activeElement, body } = document;
      const isFree = activeElement === body || activeElement === button;
      if (button && isFree && (!button.isConnected || button.disabled)) field.current?.focus();
    });
  }

  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: buttons that are pressed by keys click too
    <form
      ref={setForm}
      className={styles.form}
      onClick={keepWriting}
      onSubmit={(event) => {
        event.preventDefault();
        onSubmit();
      }}
    >
      {lists}
      <div className={styles.box} data-composer data-raised data-expanded={holdsMore || !fits || undefined}>
        <div className={styles.top}>
          {quote}
          {attach && <AttachNotes attach={attach} />}
          {error && <InlineError>{error}</InlineError>}
        </div>
        <div className={styles.words}>{children}</div>
        <div className={styles.adding}>
          {plus}
          {offer}
        </div>
        {/* biome-ignore lint/a11y/noStaticElementInteractions: a press on a button that is off gives it the focus */}
        <div
          className={styles.actions}
          tabIndex={-1}
          onFocus={({ target, currentTarget }) => target === currentTarget && field.current?.focus()}
        >
          {actions}
        </div>
      </div>
    </form>
  );
}
