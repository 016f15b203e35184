/*
 * Inspects the stops in DICTATION_BAR with the shared test.
 */
import { inspect } from '../inspection.ts';
import { DICTATION_BAR } from '../stops/dictation-bar.ts';

inspect(DICTATION_BAR);
