import type { PlanEntry } from '../../../main/conversation/events/turn-item.ts';
import type { ReplyStep, StepStatus } from '../../../main/conversation/steps/reply-step.ts';
import { Spinner } from '../../kit/feedback/spinner.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import { SelfAvatar } from '../../kit/marks/self-avatar.tsx';
import { t } from '../../kit/translator.ts';
import styles from './step-row.module.css';

export function StepIcon({ step: { you, entries, status } }: { step: ReplyStep }) {
  return (
    <span className={styles.mark} role="img" aria-label={you ? t('chat.you') : t(`agent.step.${status}`)}>
      {you ? <SelfAvatar /> : entries ? <Icon name="todos" /> : <StatusSign status={status} />}
    </span>
  );
}

const ENTRY_STATUS = { pending: 'pending', in_progress: 'running', completed: 'done' } as const;

export function PlanEntries({ entries }: { entries: readonly PlanEntry[] }) {
  return (
    <ul className={styles.entries}>
      {entries.map(({ content, status }, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: an entry has no id, and two may read the same
        <li key={place} className={styles.line} data-entry={status}>
          <span className={styles.mark} role="img" aria-label={t(`agent.step.${ENTRY_STATUS[status]}`)}>
            <StatusSign status={ENTRY_STATUS[status]} />
          </span>
          <span className={styles.words}>{content}</span>
        </li>
      ))}
    </ul>
  );
}

function StatusSign({ status }: { status: StepStatus }) {
  if (status === 'running') return <Spinner />;
  if (status === 'pending') return <span className={styles.waiting} />;
  return <Icon name={status === 'done' ? 'check' : 'close'} />;
}
