import type { AutomationTask } from '../../../main/agents/automations/automation.ts';

export function automation(fields: Partial<AutomationTask> = {}): AutomationTask {
  return {
    id: 'a',
    title: 'Tides',
    prompt: 'Look at the tides',
    status: 'active',
    scheduledAt: null,
    recurrence: null,
    nextRunAt: null,
    timezone: 'Europe/Paris',
    trigger: null,
    lastRun: null,
    ...fields,
  };
}
