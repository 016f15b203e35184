/** What a chat says when the week's allowance is nearly gone, and when it is. */
import type { TranscriptTurn } from '../../../main/library/transcript/transcript-turn.ts';
import { Card, CardHead } from '../cards/card.tsx';
import { Button } from '../controls/button.tsx';
import { IconButton } from '../controls/icon-button.tsx';
import { formatUntil } from '../formats/time.ts';
import { t } from '../translator.ts';
import type { AiUsageState } from './ai-usage.ts';
import styles from './usage-notices.module.css';
import { UsageRing } from './usage-ring.tsx';

export function UsageCapsule({ state, onDismiss }: { state: AiUsageState; onDismiss: () => void }) {
  const { percent, weekResetsAt } = state;
  return (
    <div className={styles.capsule} role="status" data-raised>
      <UsageRing percent={percent} />
      <span>
        <strong>{t('proposals.usage.used-week', { percent })}</strong>
        {' · '}
        {t('proposals.usage.resets', { when: formatUntil(weekResetsAt) })}
      </span>
      <IconButton icon="close" label={t('proposals.usage.dismiss')} small onClick={onDismiss} />
    </div>
  );
}

interface UsedUpCardProps {
  state: Pick<AiUsageState, 'usedUp'>;
  onUpgrade?: () => void;
}

export function UsedUpCard({ state: { usedUp }, onUpgrade }: UsedUpCardProps) {
  if (!usedUp) return null;
  const upgrade = onUpgrade && (
    <Button size="small" onClick={onUpgrade}>
      {t('proposals.usage.get-pro')}
    </Button>
  );
  return (
    <Card role="status">
      <CardHead mark={<UsageRing percent={100} />} title={t('proposals.usage.used-up')} aside={upgrade}>
        {t('proposals.usage.used-up-body', { when: formatUntil(usedUp.resetsAt) })}
      </CardHead>
    </Card>
  );
}

/** Stands where the answer would. */
export function RefusedTurn({ refusal }: { refusal: NonNullable<TranscriptTurn['refusal']> }) {
  if ('usedUpUntil' in refusal && refusal.usedUpUntil > Date.now())
    return <UsedUpCard state={{ usedUp: { resetsAt: refusal.usedUpUntil } }} />;
  return (
    <Card role="status" tone="settled">
      <CardHead title={'text' in refusal ? refusal.text : t('proposals.usage.used-up')} />
    </Card>
  );
}
