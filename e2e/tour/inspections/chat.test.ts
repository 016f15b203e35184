/*
 * Registers the shared inspection test with CHAT as its stops.
 */
import { inspect } from '../inspection.ts';
import { CHAT } from '../stops/chat.ts';

inspect(CHAT);
