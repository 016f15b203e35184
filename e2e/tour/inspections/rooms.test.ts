/*
 * Hands the stops about rooms to inspect as they are.
 */
import { inspect } from '../inspection.ts';
import { ROOMS } from '../stops/rooms.ts';

inspect(ROOMS);
