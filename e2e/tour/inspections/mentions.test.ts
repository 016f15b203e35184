/*
 * Hands the stops about mentions to inspect as they are.
 */
import { inspect } from '../inspection.ts';
import { MENTIONS } from '../stops/mentions.ts';

inspect(MENTIONS);
