import { instantOf } from '../../../main/base/values/instants.ts';
import { formatUntil } from '../../kit/formats/time.ts';
import { Popover } from '../../kit/layers/popover.tsx';
import { AgentMark, type MarkedProvider } from '../../kit/marks/agent-mark.tsx';
import { t } from '../../kit/translator.ts';
import { workName } from '../turn/rules/shown-turn.ts';
import styles from './read-mark.module.css';

interface ReadMarkProps {
  taken: boolean;
  at?: string;
  provider: MarkedProvider;
  /** When it will be read. */
  when?: 'step' | 'finishes';
}

/** Whether the worker has taken in a message that came while it was at work. */
export function ReadMark({ taken, at, provider, when = 'step' }: ReadMarkProps) {
  const name = workName(provider);
  const readAt = instantOf(at);
  const awaited = t(when === 'step' ? 'room.when-step' : 'room.when-running');
  return (
    <Popover
      label={t('room.list-label')}
      trigger={({ open, toggle }) => (
        <button
          type="button"
          className={styles.mark}
          data-waits={!taken || undefined}
          aria-label={taken ? t('room.read-by', { name }) : t('room.not-yet')}
          aria-expanded={open}
          onClick={toggle}
        >
          <AgentMark provider={provider} size="xs" />
        </button>
      )}
    >
      {() => (
        <div className={styles.list}>
          <p className={styles.quiet}>{taken ? t('room.read-by-count', { count: 1 }) : t('room.not-yet')}</p>
          <p className={styles.reader}>
            <AgentMark provider={provider} size="xs" />
            <span className={styles.name}>{name}</span>
            <span className={styles.quiet}>
              {taken ? readAt !== undefined && formatUntil(readAt) : awaited}
            </span>
          </p>
        </div>
      )}
    </Popover>
  );
}
