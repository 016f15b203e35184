/*
 * Registers the inspection test for the stops listed in AUTOMATIONS.
 */
import { inspect } from '../inspection.ts';
import { AUTOMATIONS } from '../stops/automations.ts';

inspect(AUTOMATIONS);
