/*
 * Declares the requests by which a page reports its usage observations and compares clocks.
 * `context` comes first, because `append` and `probe` both need the lease that it gives.
 */
import type {
  ClockProbe,
  ClockReceipt,
  CoreUsageLease,
  CoreUsageObservation,
} from '../../account/core-usage/page-records.ts';
import { request } from './operation.ts';

/**
 * `context` may answer `undefined`. A page then has no lease to pass on and can call neither of
 * the other two.
 */
export const coreUsage = {
  context: request<() => CoreUsageLease | undefined>(0),
  append: request<(lease: CoreUsageLease, observation: CoreUsageObservation) => void>(2),
  probe: request<(lease: CoreUsageLease, probe: ClockProbe) => ClockReceipt>(2),
};
