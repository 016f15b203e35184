/*
 * Hands the stops of the sidebar to inspect as they are.
 */
import { inspect } from '../inspection.ts';
import { SIDEBAR } from '../stops/sidebar.ts';

inspect(SIDEBAR);
