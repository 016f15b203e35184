/*
 * Asks in a sheet what was wrong with a reply: one reason, a comment and a consent to review, each
 * of them optional. The fields live in local state until the form is submitted, which hands the
 * details over and then closes the sheet. With nothing filled in, the same button only closes it.
 */
import { type FormEvent, useRef, useState } from 'react';
import { present } from '../../../main/base/values/stored-values.ts';
import {
  REPLY_FEEDBACK_REASONS,
  type ReplyFeedbackReason,
  type ReplyRating,
} from '../../../main/conversation/events/reply-rating.ts';
import { Button } from '../../kit/controls/button.tsx';
import { Checkbox } from '../../kit/controls/checkbox.tsx';
import { Chip } from '../../kit/controls/chip.tsx';
import { TextArea } from '../../kit/controls/text-area.tsx';
import { FormSheet } from '../../kit/layers/form-sheet.tsx';
import { SheetButtons } from '../../kit/layers/sheet.tsx';
import { t } from '../../kit/translator.ts';
import styles from './what-went-wrong-sheet.module.css';

const COMMENT_MAX_LENGTH = 1000;

/**
 * `satisfies` makes the compiler demand a label for each reason, so a new reason needs its entry
 * here, while `as const` keeps the keys literal for `t`.
 */
const REASON_LABEL = {
  wrong_facts: 'chat.feedback.wrong-facts',
  missed_context: 'chat.feedback.missed-context',
  not_what_i_asked: 'chat.feedback.not-what-i-asked',
  false_completion: 'chat.feedback.false-completion',
  too_long: 'chat.feedback.too-long',
  other: 'chat.feedback.other',
} as const satisfies Record<ReplyFeedbackReason, string>;

interface WhatWentWrongSheetProps {
  /**
   * Details from a try that failed. They only seed the state at mount; a later change of this prop
   * doesn't reach the fields.
   */
  begun?: Omit<ReplyRating, 'rating'>;
  /**
   * Called before `onClose`, and not at all when the form is empty.
   */
  onSend: (details: Omit<ReplyRating, 'rating'>) => void;
  onClose: () => void;
}

export function WhatWentWrongSheet({ begun, onSend, onClose }: WhatWentWrongSheetProps) {
  const [reason, setReason] = useState(begun?.reason);
  const [comment, setComment] = useState(begun?.comment ?? '');
  const [allowReview, setAllowReview] = useState(begun?.allowReview ?? false);
  const field = useRef<HTMLTextAreaElement>(null);
  // Spaces alone are no comment, but the ticked box alone is enough to send. This also decides
  // between the send and skip labels.
  const saysSomething = reason !== undefined || comment.trim() !== '' || allowReview;

  function pick(picked: ReplyFeedbackReason) {
    // A second click on the chosen reason clears it.
    setReason(picked === reason ? undefined : picked);
    // `reason` still holds the value from before the click, so the comment field gets the focus
    // when `other` is newly picked, not when it is cleared.
    if (picked === 'other' && reason !== 'other') field.current?.focus();
  }

  function submit(event: FormEvent) {
    // Without this the browser would submit the form itself and load a page.
    event.preventDefault();
    // A comment of "  " becomes `undefined`, and " too vague " is sent as "too vague".
    if (saysSomething) onSend(present({ reason, comment: comment.trim() || undefined, allowReview }));
    onClose();
  }

  return (
    <FormSheet title={t('chat.feedback.title')} subtitle={t('chat.feedback.description')} close={onClose}>
      <form className={styles.form} onSubmit={submit}>
        <fieldset className={styles.reasons} aria-label={t('chat.feedback.title')}>
          {REPLY_FEEDBACK_REASONS.map((each, place) => (
            <Chip
              key={each}
              name={t(REASON_LABEL[each])}
              aria-pressed={each === reason}
              autoFocus={place === 0}
              onClick={() => pick(each)}
            />
          ))}
        </fieldset>
        <TextArea
          ref={field}
          label={t('chat.feedback.comment')}
          placeholder={t('chat.feedback.comment-placeholder')}
          maxLength={COMMENT_MAX_LENGTH}
          value={comment}
          onChange={(event) => setComment(event.currentTarget.value)}
        />
        <Checkbox checked={allowReview} onChange={(event) => setAllowReview(event.currentTarget.checked)}>
          {t('chat.feedback.allow-review')}
          <small>{t('chat.feedback.allow-review-description')}</small>
        </Checkbox>
        <SheetButtons>
          <Button kind={saysSomething ? 'primary' : 'secondary'} type="submit">
            {t(saysSomething ? 'chat.feedback.send' : 'chat.feedback.skip')}
          </Button>
        </SheetButtons>
      </form>
    </FormSheet>
  );
}
