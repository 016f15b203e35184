import { useState } from 'react';
import type { PlanSummary } from '../../../main/library/settings/plan-summary.ts';
import { useApi } from '../../kit/api.tsx';
import { SETTING_READS } from '../../kit/data/setting-reads.ts';
import { useSettingRead } from '../../kit/data/use-cached.ts';
import { SettingsSkeleton } from '../../kit/feedback/skeleton.tsx';
import { t } from '../../kit/translator.ts';
import { aiUsageState } from '../../kit/usage/ai-usage.ts';
import { UsageLine } from '../../kit/usage/usage-line.tsx';
import { weekLine } from '../../kit/usage/usage-words.ts';
import { Row, RowButton, WideRow } from '../rows/row.tsx';
import { Alert, Note, Rows, Section } from '../rows/section.tsx';
import { MeterRow } from './meter-row.tsx';
import styles from './plan-rows.module.css';
import { resetLine } from './plan-words.ts';

/** The plan, and how much of it is used. */
export function PlanRows() {
  const { account } = useApi();
  const { data: plan, status, reload } = useSettingRead(SETTING_READS.plan);
  const [elsewhere, setElsewhere] = useState(false);

  if (status === 'error') return <Alert onRetry={reload}>{t('settings.plan.load-failed')}</Alert>;
  if (!plan) return <SettingsSkeleton />;

  const week =
    plan.aiUsage && !Number.isNaN(Date.parse(plan.aiUsage.weekResetsAt)) ? plan.aiUsage : undefined;
  const reset = resetLine(plan.periodEnd, new Date());
  const manage = () =>
    account.managePlan().then(
      (opened) => setElsewhere(!opened),
      () => setElsewhere(true),
    );
  return (
    <Section label={t('settings.plan.label')}>
      <Rows>
        <Row title={`Noriva ${plan.plan}`}>
          <RowButton onClick={manage}>{t('settings.plan.manage')}</RowButton>
        </Row>
        {week ? (
          <WeekRow week={week} />
        ) : (
          <MeterRow title={t('settings.plan.chats')} meter={plan.aiChats} unit="chats" />
        )}
        <MeterRow title={t('settings.plan.transcription')} meter={plan.transcriptionMinutes} unit="min" />
        {reset && (
          <Row title={t(week ? 'settings.plan.transcription-resets' : 'settings.plan.resets')}>{reset}</Row>
        )}
      </Rows>
      {week && <Note>{t('proposals.usage.explain')}</Note>}
      {elsewhere && (
        <div role="status">
          <Note>{t('settings.plan.on-phone')}</Note>
        </div>
      )}
    </Section>
  );
}

function WeekRow({ week }: { week: NonNullable<PlanSummary['aiUsage']> }) {
  return (
    <WideRow>
      <UsageLine {...weekLine(aiUsageState(week))} />
      <small className={styles.counts}>{t('proposals.usage.what-counts')}</small>
    </WideRow>
  );
}
