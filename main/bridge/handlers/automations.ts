import { automationInput, automationPatch } from '../checks/automations.ts';
import { flag, uuid } from '../checks/values.ts';
import { type Handlers, handle, type ServiceOf } from '../handler.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type Automations = typeof IpcInvoke.automations;
type Operations = ServiceOf<Automations>;

/** Under the names of the back end's operations, which they are but for the list. */
export interface AutomationsDeps {
  automations: {
    listAutomations: Operations['list'];
    createAutomation: Operations['create'];
    setAutomationActive: Operations['setActive'];
    deleteAutomation: Operations['delete'];
    tryAutomation: Operations['tryNow'];
    listSessionAutomationRuns: Operations['sessionRuns'];
    listAutomationRuns: Operations['runs'];
    updateAutomation: Operations['update'];
    clearEndedAutomations: Operations['clearEnded'];
  };
}

export function automationsHandlers({ automations }: AutomationsDeps): Handlers<Automations> {
  return {
    list: handle(() => automations.listAutomations()),
    create: handle((input) => automations.createAutomation(automationInput(input))),
    setActive: handle((id, given) => {
      const active = flag(given, 'state');
      return automations.setAutomationActive(uuid(id), active);
    }),
    delete: handle((id) => automations.deleteAutomation(uuid(id))),
    tryNow: handle((id) => automations.tryAutomation(uuid(id))),
    sessionRuns: handle((sessionId) => automations.listSessionAutomationRuns(uuid(sessionId))),
    runs: handle((id) => automations.listAutomationRuns(uuid(id))),
    update: handle((id, change) => automations.updateAutomation(uuid(id), automationPatch(change))),
    clearEnded: handle(() => automations.clearEndedAutomations()),
  };
}
