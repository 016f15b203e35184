import { useApi } from '../../kit/api.tsx';
import { Toggle } from '../../kit/controls/toggle.tsx';
import { SETTING_READS } from '../../kit/data/setting-reads.ts';
import { useSettingRead } from '../../kit/data/use-cached.ts';
import { useOptimistic } from '../../kit/data/use-optimistic.ts';
import { t } from '../../kit/translator.ts';
import { Row, RowButton } from '../rows/row.tsx';

export function WeeklyLetterRow() {
  const { weeklyLetter } = useApi();
  const { data, status, set, reload } = useSettingRead(SETTING_READS.weeklyLetter);
  const { shown, problem, mutate } = useOptimistic(data, set);
  const title = t('noriva-ai.weekly-letter.title');
  const hasFailed = status === 'error';

  function turn(enabled: boolean) {
    void mutate({
      change: (letter) => ({ ...letter, enabled }),
      send: () => weeklyLetter.set(enabled, Intl.DateTimeFormat().resolvedOptions().timeZone),
      settle: (_, stored) => stored,
      lane: 'noriva-ai:weekly-letter',
      failed: t('settings.update-failed'),
    });
  }

  return (
    <Row
      icon="files"
      title={title}
      detail={
        problem ?? t(hasFailed ? 'noriva-ai.weekly-letter.load-failed' : 'noriva-ai.weekly-letter.detail')
      }
    >
      {hasFailed && <RowButton onClick={reload}>{t('common.try-again')}</RowButton>}
      {shown?.enabled !== undefined && <Toggle label={title} checked={shown.enabled} onChange={turn} />}
    </Row>
  );
}
