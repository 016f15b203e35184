/*
 * Registers the shared inspection for the stops in HEARING_AND_FINDING.
 */
import { inspect } from '../inspection.ts';
import { HEARING_AND_FINDING } from '../stops/hearing-and-finding.ts';

inspect(HEARING_AND_FINDING);
