import type { CoreUsageLease } from '../../account/core-usage/page-records.ts';
import type { ProductObservation } from '../../shell/analytics/page-events.ts';
import { request } from './operation.ts';

export const productAnalytics = {
  capture: request<(lease: CoreUsageLease, observation: ProductObservation) => void>(2),
};
