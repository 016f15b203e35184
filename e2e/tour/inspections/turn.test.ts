/*
 * Hands the stops about a turn to inspect as they are.
 */
import { inspect } from '../inspection.ts';
import { TURN } from '../stops/turn.ts';

inspect(TURN);
