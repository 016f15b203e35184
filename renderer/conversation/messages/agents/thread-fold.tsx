import { Icon } from '../../../kit/icons/icon.tsx';
import { AgentMark } from '../../../kit/marks/agent-mark.tsx';
import { providerNameOf } from '../../../kit/threads/agent-names.ts';
import { t } from '../../../kit/translator.ts';
import styles from './thread-fold.module.css';
import type { Fold } from './thread-folds.ts';

/** Stands for a finished exchange between an agent and the product AI. */
export function ThreadFold({
  fold: { provider, count, open },
  onToggle,
}: {
  fold: Fold;
  onToggle: () => void;
}) {
  const agent = provider ? providerNameOf(provider) : t('proposals.agent-message.agent');
  return (
    <button type="button" className={styles.fold} aria-expanded={open} onClick={() => onToggle()}>
      <span className={styles.marks}>
        {provider && <AgentMark provider={provider} size="xs" />}
        <AgentMark provider="noriva" size="xs" />
      </span>
      {t('proposals.thread.label', { agent, count })}
      <Icon name={open ? 'chevronDown' : 'chevronRight'} />
    </button>
  );
}
