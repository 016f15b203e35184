import type { PermissionMode } from '../../../main/library/settings/todo-settings.ts';
import { useApi } from '../../kit/api.tsx';
import { SETTING_READS } from '../../kit/data/setting-reads.ts';
import { useSettingRead } from '../../kit/data/use-cached.ts';
import { useOptimistic } from '../../kit/data/use-optimistic.ts';
import { t } from '../../kit/translator.ts';
import { ChoiceMenu } from '../rows/choice-menu.tsx';
import { Row, RowButton } from '../rows/row.tsx';

const APPROVALS: readonly { value: PermissionMode; label: string; detail: string }[] = [
  {
    value: 'ask_irreversible',
    label: t('noriva-ai.approvals.ask-irreversible.title'),
    detail: t('noriva-ai.approvals.ask-irreversible.detail'),
  },
  {
    value: 'critical_only',
    label: t('noriva-ai.approvals.critical-only.title'),
    detail: t('noriva-ai.approvals.critical-only.detail'),
  },
  {
    value: 'bypass',
    label: t('noriva-ai.approvals.bypass.title'),
    detail: t('noriva-ai.approvals.bypass.detail'),
  },
];

/** Which of its actions the product AI asks about first. */
export function ApprovalsRow() {
  const { todoSettings } = useApi();
  const { data, status, set, reload } = useSettingRead(SETTING_READS.approvals);
  const { shown, problem, mutate } = useOptimistic(data, set);
  const current = APPROVALS.find(({ value }) => value === shown);
  const hasFailed = status === 'error';

  function choose(chosen: PermissionMode) {
    void mutate({
      change: () => chosen,
      send: () => todoSettings.setApprovals(chosen),
      settle: (_, stored) => stored,
      failed: t('settings.update-failed'),
    });
  }

  const detail = current?.detail ?? t(hasFailed ? 'settings.load-failed' : 'noriva-ai.approvals.detail');
  return (
    <Row icon="circleDone" title={t('noriva-ai.approvals.title')} detail={problem ?? detail}>
      {hasFailed ? (
        <RowButton onClick={reload}>{t('common.try-again')}</RowButton>
      ) : (
        <ChoiceMenu
          name={(choice) => t('noriva-ai.approvals.chip', { choice })}
          value={shown}
          options={APPROVALS}
          onChoose={choose}
        />
      )}
    </Row>
  );
}
