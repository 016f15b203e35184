import { type FormEvent, useEffect, useRef, useState } from 'react';
import type { ConnectorAccount, ConnectorEntry } from '../../../main/library/connectors/connectors.ts';
import { Button } from '../../kit/controls/button.tsx';
import { TextField } from '../../kit/controls/text-field.tsx';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { ConfirmSheet } from '../../kit/layers/confirm-sheet.tsx';
import { FormSheet } from '../../kit/layers/form-sheet.tsx';
import { SheetButtons } from '../../kit/layers/sheet.tsx';
import { t } from '../../kit/translator.ts';
import { type AccountRow, accountName, isNameTaken } from './connector-accounts.ts';
import styles from './connectors.module.css';
import type { HeldCatalog } from './use-connector-catalog.ts';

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
  if (kind === 'rename')
    return (
      <RenameAccountSheet
        entry={entry}
        account={account}
        onRename={(label) => held.rename(entry, account, label)}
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
        onClose();
        held.disconnect(entry, account);
      }}
    />
  );
}

const MAX_ACCOUNT_NAME = 64;

interface RenameAccountSheetProps {
  entry: ConnectorEntry;
  account: ConnectorAccount;
  onRename: (label: string) => void;
  onClose: () => void;
}

function RenameAccountSheet({ entry, account, onRename, onClose }: RenameAccountSheetProps) {
  const current = accountName(entry, account);
  const [text, setText] = useState(current);
  const [isTaken, setTaken] = useState(false);
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => field.current?.select(), []);
  const name = text.trim();
  const isSavable = name !== '' && name !== current;

  function submit(event: FormEvent) {
    event.preventDefault();
    if (!isSavable) return;
    if (isNameTaken(entry, account, name)) return setTaken(true);
    onRename(name);
    onClose();
  }

  return (
    <FormSheet title={t('connectors.rename-title', { app: entry.name })} close={onClose}>
      <form className={styles.form} onSubmit={submit}>
        <TextField
          ref={field}
          label={t('connectors.account-name')}
          maxLength={MAX_ACCOUNT_NAME}
          value={text}
          onChange={(event) => {
            setText(event.currentTarget.value);
            setTaken(false);
          }}
        />
        {isTaken && <InlineError>{t('connectors.rename-taken-description')}</InlineError>}
        <SheetButtons>
          <Button onClick={onClose}>{t('common.cancel')}</Button>
          <Button kind="primary" type="submit" disabled={!isSavable}>
            {t('common.save')}
          </Button>
        </SheetButtons>
      </form>
    </FormSheet>
  );
}
