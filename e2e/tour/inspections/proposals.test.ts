/*
 * Hands the stops about proposals to inspect as they are.
 */
import { inspect } from '../inspection.ts';
import { PROPOSALS } from '../stops/proposals.ts';

inspect(PROPOSALS);
