import { useMemo } from 'react';
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { ProductObservation } from '../../../main/shell/analytics/page-events.ts';
import { useApi } from '../api.tsx';
import { productAccount } from './core-usage.ts';

export type ProductReporter = (observation: ProductObservation) => void;

/** Reports for the account that is signed in. Without one nothing is sent, and no failure disturbs a screen. */
export function productReporter(api: Pick<BridgeObject, 'coreUsage' | 'productAnalytics'>): ProductReporter {
  return (observation) => {
    productAccount(api)
      .then((lease) => lease && api.productAnalytics.capture(lease, observation))
      .catch(() => {});
  };
}

export function useProductReporter(): ProductReporter {
  const api = useApi();
  return useMemo(() => productReporter(api), [api]);
}
