import { boundedString } from '../checks/values.ts';
import { type Handlers, handle, type ServiceOf } from '../handler.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type WhatsNew = typeof IpcInvoke.whatsNew;

export interface WhatsNewDeps {
  whatsNew: ServiceOf<WhatsNew>;
}

export function whatsNewHandlers({ whatsNew }: WhatsNewDeps): Handlers<WhatsNew> {
  return {
    get: handle(() => whatsNew.get()),
    markSeen: handle((key) => whatsNew.markSeen(boundedString(key, 200, 'flag key'))),
  };
}
