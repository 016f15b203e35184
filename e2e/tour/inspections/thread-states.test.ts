/*
 * Hands the stops for the states of a thread to inspect.
 */
import { inspect } from '../inspection.ts';
import { THREAD_STATES } from '../stops/thread-states.ts';

inspect(THREAD_STATES);
