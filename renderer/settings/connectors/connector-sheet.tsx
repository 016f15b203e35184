/*
 * Draws the sheet of one app: its listed accounts with their buttons, and a main button whose
 * label and target nextStep picks from the states of those accounts. Connecting closes the sheet
 * and hands over to the parent's connecting object. Renaming and disconnecting only set a local
 * change, which opens AccountSheet on top and leaves this sheet open beneath it. The entry comes
 * from the parent on each draw, so the rows follow the catalog.
 */
import { useState } from 'react';
import type { ConnectorAccount, ConnectorEntry } from '../../../main/library/connectors/connectors.ts';
import { ConnectorLogo } from '../../kit/connectors/connector-logo.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { FormSheet } from '../../kit/layers/form-sheet.tsx';
import { SheetButtons } from '../../kit/layers/sheet.tsx';
import { t } from '../../kit/translator.ts';
import { RowButton } from '../rows/row.tsx';
import { Rows } from '../rows/section.tsx';
import { type AccountChange, AccountSheet } from './account-sheet.tsx';
import { categoryName } from './arranged-catalog.ts';
import { accountName, listedAccounts } from './connector-accounts.ts';
import styles from './connectors.module.css';
import { NeedsReconnecting } from './needs-reconnecting.tsx';
import type { Connect } from './use-connect.ts';
import type { HeldCatalog } from './use-connector-catalog.ts';

interface ConnectorSheetProps {
  /** As the catalog has it now. */
  entry: ConnectorEntry;
  held: HeldCatalog;
  /**
   * Belongs to the parent, so what it reports can still be shown once this sheet has closed.
   */
  connecting: Connect;
  onClose: () => void;
}

/** One app: the user's accounts of it, and what is done with them. */
export function ConnectorSheet({ entry, held, connecting, onClose }: ConnectorSheetProps) {
  // May name another app. Any value disables the buttons that change or connect accounts, but only
  // this app's own slug makes the main button say that it is connecting.
  const { busy } = connecting;
  const [change, setChange] = useState<AccountChange>();
  const app = entry.name;
  // Only the first category is shown; an empty list leaves it undefined, and the subtitle then
  // uses the general caption. Without an id, categoryName derives one from the name: "Developer
  // Tools" is looked up as "developer-tools".
  const [category] = entry.categories;
  const accounts = listedAccounts(entry);
  // Leaves out accounts still being connected: one 'connected' and one 'connecting' count as 1,
  // which matches the rows below.
  const count = t('connectors.account-count', { count: accounts.length });
  const next = nextStep(entry);

  /** Begins an authorization. It goes on in the browser: the row or the tile behind the sheet tells how. */
  function connect(account?: ConnectorAccount) {
    // Closes first and doesn't await the attempt, which may last as long as the user takes in the
    // browser.
    onClose();
    connecting.connect(entry, account);
  }

  return (
    <FormSheet
      title={app}
      subtitle={`${category === undefined ? t('connectors.other-category') : categoryName(category)} · ${count}`}
      close={onClose}
    >
      <div className={styles.about}>
        <ConnectorLogo connector={entry} size={40} />
        <p>{t('connectors.sheet-description', { app })}</p>
      </div>
      {accounts.length > 0 && (
        <Rows>
          {accounts.map((account) => (
            <div key={account.id} className={styles.account}>
              <span>
                <b>{accountName(entry, account)}</b>
                {account.state === 'reconnect_required' && (
                  <NeedsReconnecting>{t('connectors.account-needs-reconnect')}</NeedsReconnecting>
                )}
              </span>
              <span>
                {account.state === 'reconnect_required' && (
                  <RowButton disabled={busy !== undefined} onClick={() => connect(account)}>
                    {t('connectors.sheet-reconnect')}
                  </RowButton>
                )}
                {(['rename', 'disconnect'] as const).map((kind) => (
                  <Button
                    key={kind}
                    kind="quiet"
                    size="small"
                    data-danger={kind === 'disconnect' || undefined}
                    disabled={busy !== undefined}
                    onClick={() => setChange({ kind, entry, account })}
                  >
                    {t(kind === 'rename' ? 'connectors.account-rename' : 'connectors.sheet-disconnect')}
                  </Button>
                ))}
              </span>
            </div>
          ))}
        </Rows>
      )}
      <p className={styles.fine}>{t('connectors.sheet-authorization-note', { app })}</p>
      {held.problem && <InlineError>{held.problem}</InlineError>}
      <SheetButtons>
        <Button onClick={onClose}>{t('settings.done')}</Button>
        {!entry.noAuth && (
          <Button kind="primary" disabled={busy !== undefined} onClick={() => connect(next.account)}>
            {busy === entry.slug ? t('connectors.states.connecting') : next.label}
          </Button>
        )}
      </SheetButtons>
      {change && <AccountSheet change={change} held={held} onClose={() => setChange(undefined)} />}
    </FormSheet>
  );
}

/**
 * Picks what the main button does; without an account in the result, connect adds a new one.
 */
function nextStep(entry: ConnectorEntry): { label: string; account?: ConnectorAccount } {
  const accounts = listedAccounts(entry);
  // One working account is enough to offer another, even if a second one is broken: that one has a
  // reconnect button in its own row.
  if (accounts.some(({ state }) => state === 'connected'))
    return { label: t('connectors.sheet-add-account') };
  // Takes the first in the list: if two accounts both need reconnecting, the main button is for
  // the first, and the other is reached from its row.
  const broken = accounts.find(({ state }) => state === 'reconnect_required');
  if (broken) return { label: t('connectors.sheet-reconnect'), account: broken };
  return { label: t('connectors.sheet-connect') };
}
