/** The automations as pages list them: with a mark on those that said something nobody has read yet. */
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import type { AutomationTask } from './automation.ts';

export interface PageAutomationsDeps {
  api: QuarroApi;
  /** Those among the sessions that hold a reply the person hasn't read. */
  unreadAmong: (sessionIds: string[]) => Promise<readonly string[]>;
}

export function createPageAutomations({ api, unreadAmong }: PageAutomationsDeps) {
  return {
    ...api,
    async listAutomations(): Promise<AutomationTask[]> {
      const automations = await api.listAutomations();
      const unread = await unreadAmong(automations.flatMap(({ lastRun }) => lastRun?.sessionId ?? []));
      return automations.map((each) =>
        unread.includes(each.lastRun?.sessionId ?? '') ? { ...each, unread: true } : each,
      );
    },
  };
}
