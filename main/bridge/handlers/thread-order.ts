import { threadOrderChange } from '../checks/thread-order.ts';
import { type Handlers, handle, type ServiceOf } from '../handler.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type ThreadOrder = typeof IpcInvoke.threadOrder;

export interface ThreadOrderDeps {
  threadOrder: ServiceOf<ThreadOrder>;
}

export function threadOrderHandlers({ threadOrder }: ThreadOrderDeps): Handlers<ThreadOrder> {
  return {
    get: handle(() => threadOrder.get()),
    change: handle((change) => threadOrder.change(threadOrderChange(change))),
  };
}
