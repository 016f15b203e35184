/*
 * Shows the running version with one line on the state of the update and a single button. The
 * status alone nearly decides both: updateLine turns it into words, and UpdateRow picks between
 * installing, restarting and checking.
 */
import type { GeneralState } from '../../../main/shell/settings/general-state.ts';
import type { UpdateStatus } from '../../../main/shell/updates/update-status.ts';
import { useApi } from '../../kit/api.tsx';
import { t } from '../../kit/translator.ts';
import { Row, RowButton } from '../rows/row.tsx';

/**
 * While one of these holds, the button to check stays in its place but can't be pressed.
 */
const BUSY: readonly UpdateStatus['status'][] = ['checking', 'downloading', 'blocked', 'installing'];

/** Which version runs, how the next one stands, and what can be done about it. */
export function UpdateRow({ version, update }: Pick<GeneralState, 'version' | 'update'>) {
  const { general } = useApi();
  const { status } = update;
  // An error with a version still has something to install, so it offers that again. An error
  // without one, as after a failed check, offers another check.
  const canInstall = status === 'available' || (status === 'error' && update.version !== undefined);
  // Neither is waited for: how it goes comes back with the state.
  const install = () => general.restartToUpdate().catch(() => {});
  const check = () => general.checkForUpdates().catch(() => {});
  // Installing and restarting call the same method and differ only in the label.
  return (
    <Row title={t('settings.general.version', { version })} detail={updateLine(update)}>
      {status === 'ready' || canInstall ? (
        <RowButton onClick={install}>{canInstall ? t('updates.install') : t('updates.restart')}</RowButton>
      ) : (
        <RowButton disabled={BUSY.includes(status)} onClick={check}>
          {t('settings.general.check')}
        </RowButton>
      )}
    </Row>
  );
}

/**
 * Has no default on purpose of the return type: each status returns its own line, so a status
 * added to the type needs one here too. For errors and blocked updates, a given reason goes before
 * the general text.
 */
export function updateLine({ status, version, percent, reason }: UpdateStatus): string {
  switch (status) {
    case 'available':
      return t('updates.available', { version });
    case 'current':
      return t('updates.up-to-date');
    case 'error':
      return reason ?? t('updates.check-failed');
    case 'checking':
      return t('updates.checking');
    case 'downloading': {
      const line = version
        ? t('settings.general.downloading-version', { version })
        : t('settings.general.downloading');
      // Zero is left out like a missing number: at 40 the line ends in ' · 40%', at 0 it stands
      // alone.
      return percent ? `${line} · ${percent}%` : line;
    }
    case 'ready':
      return version ? t('settings.general.ready-version', { version }) : t('settings.general.ready');
    case 'installing':
      return t('settings.general.installing');
    case 'blocked':
      return reason ?? t('settings.general.blocked');
    case 'idle':
      return t('settings.general.idle');
  }
}
