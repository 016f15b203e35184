import type { AutomationRun, AutomationTask } from '../../../main/agents/automations/automation.ts';
import { t } from '../../kit/translator.ts';
import { MAX_OPEN_AUTOMATIONS } from './automation-records.ts';
import { describeSchedule, PAST_TIME } from './schedule/schedule-words.ts';

export const LIMIT_REACHED = t('automations.refusal.automation-limit', { max: MAX_OPEN_AUTOMATIONS });

const REFUSALS = [
  { code: 'automation_limit', words: LIMIT_REACHED },
  { code: 'open_task_limit', words: t('automations.refusal.open-limit') },
  { code: 'schedule_in_past', words: PAST_TIME },
  { code: 'no_session_with_notes', words: t('automations.refusal.no-session') },
];

export function statusName(status: AutomationTask['status']): string {
  return t(`automations.status.${status}`);
}

/** The line under an automation's title. */
export function describeTask(task: AutomationTask): string {
  const schedule = describeSchedule(task);
  if (task.status === 'active') return schedule;
  return t('automations.schedule.with-status', { schedule, status: statusName(task.status) });
}

export function describeRun({ status, outcome }: Pick<AutomationRun, 'status' | 'outcome'>): string {
  if (status === 'running' || status === 'failed' || status === 'skipped')
    return t(`automations.run.${status}`);
  return outcome === 'needs_approval' ? t('automations.run.needs-approval') : t('automations.run.done');
}

/** What a run says: of one that is over, what came of it. */
export function describeAutomationRun(run: AutomationRun): string {
  const { status, outcome, offered, started } = run;
  if (status !== 'succeeded' || typeof offered !== 'number' || outcome === 'needs_approval')
    return describeRun(run);
  if (offered === 0) return t('automations.run.nothing');
  return t('automations.run.offered', { offered, started: started ?? 0 });
}

/** The back end's code comes over the bridge inside the failure's message. */
export function refusalMessage(failure: unknown, fallback: string): string {
  const message = failure instanceof Error ? failure.message : '';
  return REFUSALS.find(({ code }) => message.includes(code))?.words ?? fallback;
}
