/*
 * Hands the stops about sessions to inspect as they are.
 */
import { inspect } from '../inspection.ts';
import { SESSIONS } from '../stops/sessions.ts';

inspect(SESSIONS);
