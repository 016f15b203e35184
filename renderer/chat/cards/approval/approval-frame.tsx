/** What both layouts of a request for approval have. */
import type { ReactNode } from 'react';
import { Card } from '../../../kit/cards/card.tsx';
import { InlineError } from '../../../kit/feedback/inline-error.tsx';
import { Icon } from '../../../kit/icons/icon.tsx';
import type { PictureName } from '../../../kit/icons/icons.ts';
import { t } from '../../../kit/translator.ts';
import styles from './approval.module.css';
import type { Approval } from './use-approval.ts';

interface ApprovalFrameProps {
  approval: Approval;
  children: ReactNode;
  foot: ReactNode;
}

export function ApprovalFrame({ approval: { card, disabled }, children, foot }: ApprovalFrameProps) {
  const waiting = disabled ? 'plain' : 'asking';
  return (
    <Card role="group" aria-label={card.ask.prompt} tone={card.status === 'pending' ? waiting : 'settled'}>
      {children}
      {card.previewUnavailable && <InlineError>{t('proposals.approval.unavailable')}</InlineError>}
      {card.status === 'superseded' ? (
        <Standing icon="infoCircle">{t('proposals.approval.superseded')}</Standing>
      ) : (
        foot
      )}
    </Card>
  );
}

export function Standing({ icon, children }: { icon: PictureName; children: string }) {
  return (
    <p className={styles.standing} role="status">
      <Icon name={icon} />
      <span>{children}</span>
    </p>
  );
}
