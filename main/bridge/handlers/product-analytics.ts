import { coreHandle, type Handlers, type Later } from '../handler.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type ProductAnalytics = typeof IpcInvoke.productAnalytics;

export interface ProductAnalyticsDeps {
  /** Checks what a page observed itself, field by field. */
  productAnalytics?: (windowId: number, lease: unknown, observation: unknown) => Later<void>;
}

export function productAnalyticsHandlers({
  productAnalytics,
}: ProductAnalyticsDeps): Handlers<ProductAnalytics> {
  return {
    capture: coreHandle((windowId, lease, observation) => productAnalytics?.(windowId, lease, observation)),
  };
}
