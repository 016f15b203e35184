/*
 * Runs the inspection test over the stops that FIELD lists.
 */
import { inspect } from '../inspection.ts';
import { FIELD } from '../stops/field.ts';

inspect(FIELD);
