/*
 * Hands the stops of the meeting panel to inspect.
 */
import { inspect } from '../inspection.ts';
import { MEETING_PANEL } from '../stops/meeting-panel.ts';

inspect(MEETING_PANEL);
