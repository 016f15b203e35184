import type { MouseEvent } from 'react';
import { IconButton } from '../controls/icon-button.tsx';
import { t } from '../translator.ts';

interface ShareButtonProps {
  onClick: (event: MouseEvent<HTMLElement>) => void;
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
