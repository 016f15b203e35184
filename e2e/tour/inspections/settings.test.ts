/*
 * Joins three lists of settings stops into one and hands it to inspect in that order.
 */
import { inspect } from '../inspection.ts';
import { SETTINGS } from '../stops/settings.ts';
import { SETTINGS_ASSISTANT } from '../stops/settings-assistant.ts';
import { SETTINGS_OWN } from '../stops/settings-own.ts';

inspect([...SETTINGS_OWN, ...SETTINGS, ...SETTINGS_ASSISTANT]);
