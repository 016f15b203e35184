/*
 * Turns a pending account change into one of two sheets: a name field for a rename, a confirmation
 * for a disconnect. Both pass the account on to the held catalog, and onClose lets the parent drop
 * the change.
 */
import { ConfirmSheet } from '../../kit/layers/confirm-sheet.tsx';
import { NameSheet } from '../../kit/layers/name-sheet.tsx';
import { t } from '../../kit/translator.ts';
import { type AccountRow, accountName, isNameTaken } from './connector-accounts.ts';
import type { HeldCatalog } from './use-connector-catalog.ts';

const MAX_ACCOUNT_NAME = 64;

export interface AccountChange extends AccountRow {
  kind: 'rename' | 'disconnect';
}

interface AccountSheetProps {
  change: AccountChange;
  held: HeldCatalog;
  onClose: () => void;
}

/** Asks before an account is changed. What comes of it shows where the account is listed. */
export function AccountSheet({ change: { kind, entry, account }, held, onClose }: AccountSheetProps) {
  const app = entry.name;
  // The field starts with the name as shown, which is the app's name for an account without a
  // label of its own. Keeping the present name isn't refused, since isNameTaken skips the account
  // itself.
  if (kind === 'rename')
    return (
      <NameSheet
        title={t('connectors.rename-title', { app })}
        label={t('connectors.account-name')}
        value={accountName(entry, account)}
        maxLength={MAX_ACCOUNT_NAME}
        refuse={(name) =>
          isNameTaken(entry, account, name) ? t('connectors.rename-taken-description') : undefined
        }
        onSave={(name) => held.rename(entry, account, name)}
        onClose={onClose}
      />
    );
  return (
    <ConfirmSheet
      title={t('connectors.disconnect-confirm-title', { app })}
      body={t('connectors.disconnect-confirm-description', { app })}
      confirm={t('connectors.sheet-disconnect')}
      onCancel={onClose}
      onConfirm={() => {
        // Closes without waiting for the disconnect, so this sheet can't show how it ended.
        onClose();
        held.disconnect(entry, account);
      }}
    />
  );
}
