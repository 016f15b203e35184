import type { ReactNode } from 'react';
import { Toolbar } from '../../kit/columns/toolbar.tsx';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import { ThreadBack } from '../../kit/detail-head/thread-back.tsx';
import { t } from '../../kit/translator.ts';
import type { DetailEdge } from './session-openers.ts';

/** The band over a session: the way back or out, and what can be done. */
export function DetailToolbar({ edge = {}, children }: { edge?: DetailEdge; children?: ReactNode }) {
  const { back, onClose } = edge;
  return (
    <Toolbar
      actions={
        <>
          {children}
          {onClose && <IconButton icon="close" label={t('common.close')} small onClick={onClose} />}
        </>
      }
    >
      {back && <ThreadBack back={back} />}
    </Toolbar>
  );
}
