/*
 * Connects pages to an optional usage service, adding the id of the asking window to each call.
 * The lease that context returns is what append and probe expect back.
 */
import type { ClockReceipt, CoreUsageLease } from '../../account/core-usage/page-records.ts';
import { coreHandle, type Handlers, type Later } from '../handler.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type CoreUsage = typeof IpcInvoke.coreUsage;

/** The service checks what a page observed itself, field by field. */
export interface CoreUsageDeps {
  coreUsage?: {
    context: (windowId: number) => Later<CoreUsageLease | undefined>;
    append: (windowId: number, lease: unknown, observation: unknown) => Later<void>;
    probe: (windowId: number, lease: unknown, probe: unknown) => Later<ClockReceipt>;
  };
}

export function coreUsageHandlers({ coreUsage }: CoreUsageDeps): Handlers<CoreUsage> {
  // Looked up on each request, so without the service the handlers can still be built.
  const available = () => {
    if (!coreUsage) throw new Error('Core usage is unavailable.');
    return coreUsage;
  };
  // Without the service, context answers undefined while append and probe throw.
  return {
    context: coreHandle((windowId) => coreUsage?.context(windowId)),
    append: coreHandle((windowId, lease, event) => available().append(windowId, lease, event)),
    probe: coreHandle((windowId, lease, probe) => available().probe(windowId, lease, probe)),
  };
}
