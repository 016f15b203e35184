import { IconButton } from '../controls/icon-button.tsx';
import { t } from '../translator.ts';

interface ShareButtonProps {
  onClick: () => void;
  /** Why sharing isn't possible just now. */
  disabledReason?: string;
}

export function ShareButton({ onClick, disabledReason }: ShareButtonProps) {
  return (
    <IconButton
      icon="shareSheet"
      label={t('session-actions.share')}
      hint={disabledReason}
      disabled={disabledReason !== undefined}
      onClick={onClick}
    />
  );
}
