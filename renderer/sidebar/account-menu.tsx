/*
 * Shows the account's name and picture as a button that opens a menu with settings, problem report
 * and sign-out. Choosing to sign out doesn't do it yet: it sets a flag, and the flag mounts a
 * confirmation sheet that makes the request. The flag belongs to the menu component, while the
 * progress and the error belong to the sheet.
 */
import { use, useState } from 'react';
import { useApi } from '../kit/api.tsx';
import { failureText } from '../kit/data/failure-text.ts';
import { ConfirmSheet } from '../kit/layers/confirm-sheet.tsx';
import { Popover } from '../kit/layers/popover.tsx';
import { Avatar } from '../kit/marks/avatar.tsx';
import { accountLines } from '../kit/status/account-lines.ts';
import { AuthContext } from '../kit/status/auth-context.ts';
import { t } from '../kit/translator.ts';
import { useReportProblem } from '../settings/report-problem/report-problem.tsx';
import styles from './sidebar.module.css';

/** Whose Noriva this is, with the way to its settings and the way out. */
export function AccountMenu({ onOpenSettings }: { onOpenSettings: () => void }) {
  // Kept here, outside the popover's content, so that the sheet stays when the menu closes.
  const [leaving, setLeaving] = useState(false);
  const { name, avatar } = accountLines(use(AuthContext));
  const reportProblem = useReportProblem();
  return (
    <div className={styles.account}>
      <Popover
        kind="menu"
        above
        className={styles.menu}
        label={t('account.menu')}
        trigger={({ open, toggle }) => (
          <button
            type="button"
            className={styles.row}
            aria-haspopup="menu"
            aria-expanded={open}
            title={name}
            onClick={toggle}
          >
            <Avatar name={name} picture={avatar} />
            <span className={styles.label}>{name}</span>
          </button>
        )}
      >
        {(close) => {
          // Wraps an action into a click handler that closes the menu first, so a sheet or page
          // that the action opens doesn't appear while the menu is still open.
          const choose = (action: () => void) => () => {
            close();
            action();
          };
          return (
            <>
              <button type="button" role="menuitem" onClick={choose(onOpenSettings)}>
                {t('account.settings')}
              </button>
              <button type="button" role="menuitem" onClick={choose(reportProblem)}>
                {t('account.report-problem')}
              </button>
              <hr />
              <button type="button" role="menuitem" onClick={choose(() => setLeaving(true))}>
                {t('account.sign-out')}
              </button>
            </>
          );
        }}
      </Popover>
      {leaving && <SignOutSheet onCancel={() => setLeaving(false)} />}
    </div>
  );
}

/**
 * Mounted only while it is asked for, so an error from an earlier attempt is gone when the sheet
 * is opened again.
 */
function SignOutSheet({ onCancel }: { onCancel: () => void }) {
  const { auth } = useApi();
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState<string>();

  async function signOut() {
    setBusy(true);
    // Clears the last error, so it isn't shown while a second attempt runs.
    setError(undefined);
    // The catch turns a rejection into text and lets the await finish, so busy is reset after a
    // failure too and the user can try again. A success doesn't call onCancel, so the sheet isn't
    // closed from here.
    await auth.signOut().catch((failure: unknown) => setError(failureText(failure)));
    setBusy(false);
  }

  return (
    <ConfirmSheet
      title={t('account.sign-out-sheet.title')}
      body={t('account.sign-out-sheet.body')}
      confirm={t('account.sign-out')}
      busy={busy}
      error={error}
      onConfirm={signOut}
      onCancel={onCancel}
    />
  );
}
