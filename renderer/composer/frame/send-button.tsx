import type { KeyboardEvent } from 'react';
import { keepCaret } from '../../kit/controls/keep-caret.ts';
import { Spinner } from '../../kit/feedback/spinner.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import { t } from '../../kit/translator.ts';
import styles from './send-button.module.css';

interface SendButtonProps {
  /** The draft holds something to send. */
  canSend: boolean;
  /** A send is under way. */
  saving: boolean;
  /** For another reason than an empty draft. */
  disabled: boolean;
  /** While a reply runs: with nothing to send, the button stops it. */
  onStop?: () => void;
}

/** Submits the `ComposerFrame` around it. */
export function SendButton({ canSend, saving, disabled, onStop }: SendButtonProps) {
  if (onStop && !canSend && !saving) {
    return (
      <button
        key="stop"
        type="button"
        className={styles.button}
        aria-label={t('agent.stop')}
        title={t('agent.stop')}
        onMouseDown={keepCaret}
        // The second click of a double click on Send must not stop what the first one began.
        onClick={({ detail }) => detail < 2 && onStop()}
      >
        <Icon name="stopSolid" />
      </button>
    );
  }
  return (
    <button
      key="send"
      type="submit"
      className={styles.button}
      aria-label={t(saving ? 'chat.sending' : 'chat.send')}
      aria-busy={saving || undefined}
      disabled={disabled || !canSend}
      onMouseDown={keepCaret}
    >
      {saving ? <Spinner /> : <Icon name="arrowUp" />}
    </button>
  );
}

/** An input method uses Enter to confirm its word. */
export function isSendKey({ key, shiftKey, nativeEvent }: KeyboardEvent): boolean {
  return key === 'Enter' && !shiftKey && !nativeEvent.isComposing;
}
