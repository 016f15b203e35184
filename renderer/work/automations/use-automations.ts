import { useMemo } from 'react';
import type { AutomationTask } from '../../../main/agents/automations/automation.ts';
import { useApi } from '../../kit/api.tsx';
import type { CachedRead } from '../../kit/data/cached-read.ts';
import { SETTING_READS } from '../../kit/data/setting-reads.ts';
import { useSettingRead } from '../../kit/data/use-cached.ts';
import { useOptimistic } from '../../kit/data/use-optimistic.ts';
import { isOpenAutomation } from './automation-records.ts';
import { type AutomationWrites, createAutomationWrites } from './automation-writes.ts';

export interface Automations extends AutomationWrites {
  tasks: CachedRead<AutomationTask[]>;
  /** With the changes that are on their way. */
  shown: AutomationTask[] | undefined;
  /** How many of the places for automations that run after each session are taken. */
  openAutomations: number;
  /** Why the newest write was refused. */
  problem?: string;
  dismiss: () => void;
}

/** How every screen reads and changes automations. A run is a chat, so a change of the sessions may be one. */
export function useAutomations(): Automations {
  const { automations } = useApi();
  const tasks = useSettingRead(SETTING_READS.automations, ['settings', 'sessions']);
  const { shown, problem, mutate, dismiss } = useOptimistic(tasks.data, tasks.set);
  const writes = useMemo(() => createAutomationWrites(automations, mutate), [automations, mutate]);
  const openAutomations = shown?.filter(isOpenAutomation).length ?? 0;
  return { ...writes, tasks, shown, openAutomations, problem, dismiss };
}
