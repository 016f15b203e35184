/*
 * Has the inspection test visit the stops listed in FIRST_RUN.
 */
import { inspect } from '../inspection.ts';
import { FIRST_RUN } from '../stops/first-run.ts';

inspect(FIRST_RUN);
