import { type ReactNode, useEffect, useId, useRef } from 'react';
import { Button } from '../controls/button.tsx';
import { InlineError } from '../feedback/inline-error.tsx';
import { t } from '../translator.ts';
import { Sheet, SheetButtons } from './sheet.tsx';

interface ConfirmSheetProps {
  title: string;
  body: string;
  confirm: string;
  cancel?: string;
  tone?: 'danger' | 'primary';
  /** What was confirmed is being done. Cancelling is still possible, by Escape or beside the sheet. */
  busy?: boolean;
  error?: string;
  className?: string;
  children?: ReactNode;
  onConfirm: () => void;
  onCancel: () => void;
}

/** Asks before something that matters. Return confirms. */
export function ConfirmSheet(props: ConfirmSheetProps) {
  const { title, body, confirm, cancel = t('common.cancel'), tone = 'danger', busy, error } = props;
  const heading = useId();
  const description = useId();
  const confirmButton = useRef<HTMLButtonElement>(null);
  // Again once it may be pressed again: after a failure, Return tries once more.
  useEffect(() => {
    if (!busy) confirmButton.current?.focus({ preventScroll: true });
  }, [busy]);

  return (
    <Sheet
      role="alertdialog"
      aria-labelledby={heading}
      aria-describedby={description}
      className={props.className}
      close={props.onCancel}
      // Who goes on typing hasn't seen it yet, and a blank among the words would confirm.
      onKeyDown={({ key }) => /^\S$/.test(key) && confirmButton.current?.blur()}
    >
      <header>
        <h2 id={heading}>{title}</h2>
        <p id={description}>{body}</p>
      </header>
      {props.children}
      {error && <InlineError>{error}</InlineError>}
      <SheetButtons>
        <Button disabled={busy} onClick={props.onCancel}>
          {cancel}
        </Button>
        <Button ref={confirmButton} kind={tone} disabled={busy} onClick={props.onConfirm}>
          {confirm}
        </Button>
      </SheetButtons>
    </Sheet>
  );
}
