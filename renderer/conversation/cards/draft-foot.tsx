import type { ReactNode } from 'react';
import { CardFoot } from '../../kit/cards/card.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import { Popover } from '../../kit/layers/popover.tsx';
import { t } from '../../kit/translator.ts';
import styles from './draft-foot.module.css';

export interface SendAction {
  label: string;
  onSend: () => void;
  disabled?: boolean;
  /** Sends, and has it sent without asking from now on. */
  remember?: () => void;
}

interface DraftFootProps {
  busy?: boolean;
  error?: string;
  onNotNow?: () => void;
  onEdit?: () => void;
  editing?: boolean;
  send: SendAction;
  /** The choice of a model. */
  model?: ReactNode;
}

/** What can be done with a draft: set it aside, change it, send it. */
export function DraftFoot(props: DraftFootProps) {
  const { busy = false, error, onNotNow, onEdit, editing = false, send, model } = props;
  const cannotSend = busy || send.disabled === true;
  return (
    <CardFoot>
      {model && <div className={styles.model}>{model}</div>}
      {error && (
        <p className={styles.error} role="alert">
          {error}
        </p>
      )}
      {onNotNow && (
        <Button kind="quiet" size="small" disabled={busy} onClick={() => onNotNow()}>
          {t('proposals.not-now')}
        </Button>
      )}
      {onEdit && (
        <Button kind="quiet" size="small" disabled={busy} aria-pressed={editing} onClick={() => onEdit()}>
          {t('proposals.draft.edit')}
        </Button>
      )}
      <span className={styles.send} data-split={send.remember ? true : undefined}>
        <Button kind="primary" size="small" disabled={cannotSend} onClick={() => send.onSend()}>
          {send.label}
        </Button>
        {send.remember && <MoreWays disabled={cannotSend} remember={send.remember} />}
      </span>
    </CardFoot>
  );
}

function MoreWays({ disabled, remember }: { disabled: boolean; remember: () => void }) {
  const label = t('proposals.draft.send-options');
  return (
    <Popover
      kind="menu"
      label={label}
      trigger={({ open, toggle }) => (
        <Button
          kind="primary"
          size="small"
          aria-label={label}
          aria-haspopup="menu"
          aria-expanded={open}
          disabled={disabled}
          onClick={toggle}
        >
          <Icon name="chevronDown" />
        </Button>
      )}
    >
      {(close) => (
        <button
          type="button"
          role="menuitem"
          onClick={() => {
            close();
            remember();
          }}
        >
          {t('work.handoff-ask.yes-remember')}
        </button>
      )}
    </Popover>
  );
}
