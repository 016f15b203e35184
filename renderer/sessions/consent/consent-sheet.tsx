import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { ConfirmSheet } from '../../kit/layers/confirm-sheet.tsx';
import { t } from '../../kit/translator.ts';
import styles from './consent.module.css';

const PRIVACY_POLICY_URL = 'https://noriva.example/policies/privacy-policy';

interface ConsentSheetProps {
  /** Otherwise the consent is taken back. */
  grants: boolean;
  busy: boolean;
  error?: string;
  onConfirm: () => void;
  onCancel: () => void;
}

export function ConsentSheet({ grants, ...rest }: ConsentSheetProps) {
  const { app } = useApi();
  if (!grants) {
    return (
      <ConfirmSheet
        {...rest}
        title={t('settings.ai-data-sharing.revoke.title')}
        body={t('settings.ai-data-sharing.revoke.body')}
        confirm={t('settings.ai-data-sharing.revoke.confirm')}
      />
    );
  }
  return (
    <ConfirmSheet
      {...rest}
      tone="primary"
      title={t('settings.ai-data-sharing.consent.title')}
      body={t('settings.ai-data-sharing.consent.body')}
      confirm={t('settings.ai-data-sharing.consent.agree')}
      cancel={t('settings.ai-data-sharing.consent.later')}
    >
      <p className={styles.terms}>
        {t('settings.ai-data-sharing.consent.terms-prefix')}{' '}
        <Button kind="link" onClick={() => app.openExternal(PRIVACY_POLICY_URL).catch(() => {})}>
          {t('settings.ai-data-sharing.consent.privacy-policy')}
        </Button>{' '}
        {t('settings.ai-data-sharing.consent.terms-suffix')}
      </p>
    </ConfirmSheet>
  );
}
