/*
 * Hands the plan stops to inspect, without the approvals.
 */
import { inspect } from '../inspection.ts';
import { PLANS } from '../stops/plans.ts';

inspect(PLANS);
