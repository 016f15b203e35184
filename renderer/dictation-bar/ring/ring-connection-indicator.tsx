import type { RingSettings } from '../../../main/dictation/ring-settings.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { t } from '../translator.ts';
import styles from './ring.module.css';

const RECOVERY: RingSettings['status'][] = ['reconnecting', 'paused', 'blocked'];

/** Beside the resting bar, while a press on the ring would do nothing. */
export function RingConnectionIndicator({ ring }: { ring: RingSettings | null }) {
  if (!ring?.enabled || !RECOVERY.includes(ring.status)) return null;
  return (
    <span
      className={styles.attention}
      role="status"
      data-attention
      aria-label={t('dictation.settings.ring.connection-attention')}
    >
      <Icon name="norivaRing" />
    </span>
  );
}
