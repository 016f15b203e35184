import type { AutomationPatch, AutomationTask } from '../../../../main/agents/automations/automation.ts';
import { usePageNotice } from '../../../kit/page/page-notice.ts';
import { t } from '../../../kit/translator.ts';
import type { Automations } from '../use-automations.ts';

/** Leads what is done in an inspector to the store. A try changes nothing there, so a line says that it began. */
export function useInspecting(automations: Automations) {
  const [started, setStarted] = usePageNotice();
  const propsFor = (task: AutomationTask) => ({
    task,
    openAutomations: automations.openAutomations,
    onWrite: (patch: AutomationPatch) => automations.update(task, patch),
    onSetActive(active: boolean) {
      setStarted(undefined);
      automations.setActive(task, active);
    },
    async onTry() {
      setStarted(t('automations.started'));
      if (!(await automations.tryNow(task))) setStarted(undefined);
    },
  });
  return { started, propsFor };
}
