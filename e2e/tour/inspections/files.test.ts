/*
 * Passes the stops in FILES to the shared inspection.
 */
import { inspect } from '../inspection.ts';
import { FILES } from '../stops/files.ts';

inspect(FILES);
