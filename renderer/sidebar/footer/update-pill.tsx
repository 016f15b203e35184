/** A newer version. A Mac fetches it by itself and offers the restart; on Windows the user starts both with one button. */
import type { UpdateStatus } from '../../../main/shell/updates/update-status.ts';
import { useApi } from '../../kit/api.tsx';
import { Dot } from '../../kit/feedback/dot.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import { isWindows } from '../../kit/platform.ts';
import { useGeneral } from '../../kit/status/general.ts';
import { t } from '../../kit/translator.ts';
import styles from './update-pill.module.css';

interface UpdateProps {
  update: UpdateStatus;
  onUpdate: () => void;
}

export function UpdatePill() {
  const { general } = useApi();
  const update = useGeneral().data?.update;
  if (!update) return null;
  // What goes wrong comes back as the update's status.
  const props = { update, onUpdate: () => general.restartToUpdate().catch(() => {}) };
  return isWindows ? <UpdateButton {...props} /> : <RestartPill {...props} />;
}

function RestartPill({ update: { status, version }, onUpdate }: UpdateProps) {
  if (status !== 'ready') return null;
  return (
    <button
      type="button"
      className={styles.pill}
      title={version && t('updates.ready', { version })}
      onClick={onUpdate}
    >
      <Dot tone="accent" />
      <span className={styles.words}>
        <span>{t('updates.ready-short')}</span> <strong>{t('updates.restart-short')}</strong>
      </span>
    </button>
  );
}

const LABELS: Partial<Record<UpdateStatus['status'], string>> = {
  available: t('updates.install'),
  error: t('updates.try-again'),
  ready: t('updates.restart'),
  installing: t('updates.installing'),
  downloading: t('updates.downloading'),
};

function UpdateButton({ update: { status, version, percent, reason }, onUpdate }: UpdateProps) {
  const label = LABELS[status];
  if (!version || !label) return null;
  const isBusy = status === 'downloading' || status === 'installing';
  return (
    <div className={styles.update}>
      <button
        type="button"
        className={styles.round}
        aria-label={label}
        title={`${label} · ${reason ?? t('updates.available', { version })}`}
        data-update-status={status}
        disabled={isBusy}
        onClick={onUpdate}
      >
        {isBusy ? (
          <ProgressRing label={label} percent={status === 'downloading' ? percent : undefined} />
        ) : (
          <Icon name={status === 'error' ? 'retry' : 'arrowDown'} />
        )}
      </button>
      <span className={styles.said} role={status === 'error' ? 'alert' : 'status'}>
        {reason ? `${label}: ${reason}` : label}
      </span>
    </div>
  );
}

function ProgressRing({ label, percent }: { label: string; percent: number | undefined }) {
  return (
    <span
      className={styles.progress}
      role="progressbar"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={percent}
    >
      <svg viewBox="0 0 24 24" aria-hidden="true">
        <circle cx="12" cy="12" r="9" opacity="0.25" />
        <circle cx="12" cy="12" r="9" pathLength={100} strokeDasharray={`${percent ?? 25} 100`} />
      </svg>
    </span>
  );
}
