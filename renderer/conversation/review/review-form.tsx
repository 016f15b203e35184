/*
 * Wraps the contents of a review panel in a form that sends the chosen target to the agent. The
 * panel owns the target and passes it in; the form owns whether it is sending and what failed. A
 * successful send closes the popover, while a failed one leaves the form open with the error.
 */
import { type FormEvent, type ReactNode, useState } from 'react';
import type { ReviewTarget } from '../../../main/conversation/events/review-target.ts';
import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { failureText } from '../../kit/data/failure-text.ts';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { t } from '../../kit/translator.ts';
import styles from './review.module.css';

export interface ReviewPanelProps {
  sessionId: string;
  label: string;
  folder: string;
  close: () => void;
}

interface ReviewFormProps extends Omit<ReviewPanelProps, 'folder'> {
  /** None while there is nothing to send. */
  target: ReviewTarget | undefined;
  children: ReactNode;
}

/** What both review panels share: the caption, the sending, and what went wrong with it. */
export function ReviewForm({ sessionId, label, close, target, children }: ReviewFormProps) {
  const { agents } = useApi();
  const [sending, setSending] = useState(false);
  const [failure, setFailure] = useState<string>();

  async function send(event: FormEvent) {
    event.preventDefault();
    // An undefined target has nothing to send, and a submit during a running send is dropped.
    if (!target || sending) return;
    setSending(true);
    setFailure(undefined);
    try {
      await agents.review(sessionId, target);
      close();
    } catch (error) {
      setFailure(failureText(error, t('agent.review.failed')));
      // Freed on failure alone, so the user can try again; after a success the button stays
      // disabled while the popover closes.
      setSending(false);
    }
  }

  return (
    <form className={styles.form} onSubmit={send}>
      <p className={styles.caption}>{label}</p>
      {children}
      {failure && <InlineError>{failure}</InlineError>}
      <div className={styles.foot}>
        <Button kind="primary" size="small" type="submit" disabled={sending || !target}>
          {t('chat.send')}
        </Button>
      </div>
    </form>
  );
}
