/*
 * Hands the plan approval stops to inspect, apart from the other plans.
 */
import { inspect } from '../inspection.ts';
import { PLAN_APPROVALS } from '../stops/plans.ts';

inspect(PLAN_APPROVALS);
