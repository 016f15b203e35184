import { type KeyboardEvent, useEffect, useLayoutEffect, useMemo, useRef } from 'react';
import type { AskItem } from '../../kit/detail-head/ask-pane.ts';
import type { AttachController } from '../attachments/attach-controller.ts';
import { useAttachPaste } from '../attachments/use-attach-paste.ts';
import { useWindowPaste } from '../attachments/use-window-paste.ts';
import { passCaret } from '../draft/awaited-caret.ts';
import { useHeld } from '../draft/send-holds.ts';
import type { FieldEdit } from '../field/field-model.ts';
import { InlineField, type InlineFieldProps } from '../field/inline-field.tsx';
import { mentionPill, pickPill, stripPill } from '../field/pills.tsx';
import type { Mention } from '../mentions/use-mention.ts';
import type { FieldRef } from '../offers/use-active-option.ts';
import { SuggestionHint } from '../suggestion/suggestion-hint.tsx';
import type { SuggestedDraft } from '../suggestion/use-suggested-draft.ts';
import { isSendKey } from './send-button.tsx';

type PassedOn = Pick<InlineFieldProps, 'text' | 'label' | 'placeholder' | 'hint' | 'readOnly' | 'disabled'>;

interface ComposerFieldProps extends PassedOn {
  draftKey: string;
  handle: FieldRef;
  /** Another value makes a new field, with a new history; by default each draft has its own. */
  fieldKey?: string;
  mention: Mention;
  suggested: SuggestedDraft;
  attach?: AttachController;
  picks?: readonly AskItem[];
  /** Files that are pasted outside any field come here too. */
  windowPaste?: boolean;
  /** What the next message is asked for, as a plan that is to be changed: each new one brings the caret here. */
  focusFor?: string;
  onRecipientClick?: () => void;
  /** After the "@" list and the suggestion, and before Enter sends. Answers whether it took the key. */
  onKeyDown?: (event: KeyboardEvent) => boolean;
  onEdit?: (edit: FieldEdit) => void;
  onSubmit: () => void;
}

/** The field as a composer has it: joined to its draft's pills, the "@" list, the suggestion and pasted files. */
export function ComposerField(props: ComposerFieldProps) {
  const { draftKey, fieldKey = draftKey, mention, suggested, attach, picks, windowPaste, ...rest } = props;
  const { onRecipientClick: onClick, onKeyDown, onEdit, onSubmit, focusFor, ...passedOn } = rest;
  const isHeld = useHeld(draftKey);
  // A field can have the focus before its conversation is made, and what it took then would stay behind.
  const onPaste = useAttachPaste(props.disabled ? undefined : attach);
  useWindowPaste(() => false, windowPaste ? attach : undefined);

  // A new topic's first message gives it a chat, and so a new field: the next words go there without a click.
  const hasFocus = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each key is another field
  useLayoutEffect(() => {
    if (hasFocus.current && document.activeElement === document.body) props.handle.current?.focus();
  }, [fieldKey]);

  // Whoever looks at the settings or another tab while writing goes on here without a click.
  useLayoutEffect(
    () => () => {
      if (hasFocus.current) passCaret(draftKey);
    },
    [draftKey],
  );

  // A message is taken back to be written on, and the button that was pressed for it goes.
  const pressed = useRef<Element>(null);
  useLayoutEffect(() => {
    const { activeElement, body } = document;
    const isFree = activeElement === body || activeElement === pressed.current;
    if (!isHeld && pressed.current && isFree) props.handle.current?.focus();
    pressed.current = isHeld ? activeElement : null;
  }, [isHeld, props.handle]);

  useEffect(() => {
    if (focusFor !== undefined) props.handle.current?.focus();
  }, [focusFor, props.handle]);

  const items = useMemo(
    () => [
      ...(picks ?? []).map((pick) => pickPill(draftKey, pick)),
      ...(attach?.items.map((item) => stripPill(draftKey, item, attach.remove, !attach.sending)) ?? []),
    ],
    [draftKey, picks, attach],
  );
  const recipients = mention.picked ? mention.addressed : [];

  function press(event: KeyboardEvent) {
    if (mention.keyDown(event) || suggested.onKeyDown(event) || onKeyDown?.(event) || !isSendKey(event))
      return;
    event.preventDefault();
    onSubmit();
  }

  return (
    <>
      <InlineField
        key={fieldKey}
        {...passedOn}
        mentions={recipients.map((recipient) => mentionPill(draftKey, recipient, { onClick }))}
        items={items}
        placeholder={suggested.shown?.text ?? props.placeholder}
        readOnly={props.readOnly || attach?.sending || isHeld}
        onEdit={(edit) => {
          mention.change(edit);
          onEdit?.(edit);
        }}
        onCaret={mention.select}
        onKeyDown={press}
        onPaste={onPaste}
        onFocus={() => {
          hasFocus.current = true;
          suggested.onFocus();
        }}
        onBlur={() => {
          hasFocus.current = false;
          suggested.onBlur();
        }}
      />
      {suggested.shown && <SuggestionHint />}
    </>
  );
}
