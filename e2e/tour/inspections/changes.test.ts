/*
 * Has the shared inspection walk the stops in CHANGES.
 */
import { inspect } from '../inspection.ts';
import { CHANGES } from '../stops/changes.ts';

inspect(CHANGES);
