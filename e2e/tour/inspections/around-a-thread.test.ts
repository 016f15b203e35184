/*
 * Runs the shared inspection over the stops in AROUND_A_THREAD.
 */
import { inspect } from '../inspection.ts';
import { AROUND_A_THREAD } from '../stops/around-a-thread.ts';

inspect(AROUND_A_THREAD);
