import type { ThreadOrder, ThreadOrderChange } from '../../shell/thread-order/thread-order.ts';
import { request } from './operation.ts';

export const threadOrder = {
  get: request<() => ThreadOrder>(0),
  change: request<(change: ThreadOrderChange) => ThreadOrder>(1),
};
