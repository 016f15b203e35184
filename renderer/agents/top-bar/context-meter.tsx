import type { ContextUse } from '../../../main/conversation/threads/agent-info.ts';
import { tokenCount } from '../../conversation/models/model-words.ts';
import { t } from '../../kit/translator.ts';
import styles from './context-meter.module.css';

/** How much of what the model can hold at once the conversation fills. */
export function ContextMeter({ context }: { context?: ContextUse }) {
  const label = t('agent.context');
  if (!context)
    return (
      <div className={styles.context}>
        <p className={styles.head}>
          {label} <span>{t('agent.context-none')}</span>
        </p>
      </div>
    );

  const { used, size, cost } = context;
  const percent = Math.min(100, Math.round((used / size) * 100));
  const usedText = t('agent.context-used', { used: tokenCount(used), size: tokenCount(size), percent });
  return (
    // biome-ignore lint/a11y/useSemanticElements: a menu may hold a group, but no meter: so the group says what it shows
    <div className={styles.context} role="group" aria-label={`${label}: ${usedText}`}>
      <p className={styles.head}>
        {label} <b>{usedText}</b>
      </p>
      <meter className={styles.meter} min={0} max={100} value={percent} aria-hidden="true" />
      <p>
        {t('agent.context-as-of')}
        {cost && ` · ${t('agent.context-cost', { currency: cost.currency, amount: cost.amount.toFixed(2) })}`}
      </p>
    </div>
  );
}
