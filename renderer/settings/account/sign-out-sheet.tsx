import { undoRemoval } from '../../attachments/held-removal.ts';
import { useApi } from '../../kit/api.tsx';
import { onThis } from '../../kit/formats/device-wording.ts';
import { ConfirmSheet } from '../../kit/layers/confirm-sheet.tsx';
import { t } from '../../kit/translator.ts';

/** The core may still ask in dialogs of its own. If the user declines there, this sheet is as it was. */
export function SignOutSheet({ onCancel }: { onCancel: () => void }) {
  const { auth } = useApi();
  return (
    <ConfirmSheet
      title={t('account.sign-out-sheet.title')}
      body={onThis(t('account.sign-out-sheet.body'))}
      confirm={t('account.sign-out')}
      tone="primary"
      onConfirm={() => {
        // The pages hand over what they hold. Of a file's removal, that would take away the time to think again.
        undoRemoval();
        auth.signOut().catch(() => {});
      }}
      onCancel={onCancel}
    />
  );
}
