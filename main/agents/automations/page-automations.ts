/** The automations as pages list them: with a mark on those that said something nobody has read yet. */
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import { doubted } from '../../library/settings/write-chain.ts';
import type { AutomationPatch, AutomationTask } from './automation.ts';

export interface PageAutomationsDeps {
  api: QuarroApi;
  /** Those among the sessions that hold a reply the person hasn't read. */
  unreadAmong: (sessionIds: string[]) => Promise<readonly string[]>;
  /** The automations may have changed without an answer. */
  onDoubt: () => void;
}

export function createPageAutomations({ api, unreadAmong, onDoubt }: PageAutomationsDeps) {
  return {
    ...api,
    setAutomationActive: (taskId: string, active: boolean) =>
      doubted(api.setAutomationActive(taskId, active), onDoubt),
    updateAutomation: (taskId: string, change: AutomationPatch) =>
      doubted(api.updateAutomation(taskId, change), onDoubt),
    deleteAutomation: (taskId: string) => doubted(api.deleteAutomation(taskId), onDoubt),
    clearEndedAutomations: () => doubted(api.clearEndedAutomations(), onDoubt),
    async listAutomations(): Promise<AutomationTask[]> {
      const automations = await api.listAutomations();
      const unread = await unreadAmong(automations.flatMap(({ lastRun }) => lastRun?.sessionId ?? []));
      return automations.map((each) =>
        unread.includes(each.lastRun?.sessionId ?? '') ? { ...each, unread: true } : each,
      );
    },
  };
}
