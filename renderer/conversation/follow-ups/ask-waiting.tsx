import type { AskPrompt } from '../../../main/conversation/cards/ask-cards.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { t } from '../../kit/translator.ts';
import styles from './follow-ups.module.css';
import { usePendingAsk } from './pending-asks.ts';

/** The line under a question of the product AI, for as long as it waits. */
export function AskWaiting({ chatId, ask }: { chatId: string; ask: AskPrompt }) {
  const pending = usePendingAsk(chatId);
  if (pending?.ask.functionCallId !== ask.functionCallId) return null;
  return (
    <p className={styles.waiting} role="status">
      <Icon name="help" />
      {t(pending.sending ? 'proposals.ask.sending' : 'proposals.ask.waiting')}
    </p>
  );
}
