/*
 * Shows a small button in a conversation and, on a click, a popover above it with a panel for
 * asking for a review. The popover passes its open state and toggle to the button, and a close
 * function to the panel, so neither keeps a state of its own. The provider decides which panel
 * appears.
 */
import { Button } from '../../kit/controls/button.tsx';
import { Popover } from '../../kit/layers/popover.tsx';
import { providerNameOf } from '../../kit/threads/agent-names.ts';
import { t } from '../../kit/translator.ts';
import styles from './review.module.css';
import { ReviewPreview } from './review-preview.tsx';
import { ReviewTargetsPopover } from './review-targets-popover.tsx';

interface ReviewButtonProps {
  sessionId: string;
  provider: 'claude' | 'codex';
  /** The label of the conversation's folder. */
  folder?: string;
}

/** Asks the conversation's agent to review code. Only Codex lets the user choose what. */
export function ReviewButton({ sessionId, provider, folder }: ReviewButtonProps) {
  const label = t('agent.review.ask', { agent: providerNameOf(provider) });
  // Both panels take the same props, so they can share the JSX below.
  const Panel = provider === 'codex' ? ReviewTargetsPopover : ReviewPreview;
  return (
    <Popover
      above
      label={label}
      className={styles.layer}
      trigger={({ open, toggle }) => (
        <Button size="small" aria-haspopup="dialog" aria-expanded={open} onClick={toggle}>
          {label}
        </Button>
      )}
    >
      {(close) => (
        <Panel
          sessionId={sessionId}
          label={label}
          folder={folder ?? t('agent.review.this-folder')}
          close={close}
        />
      )}
    </Popover>
  );
}
