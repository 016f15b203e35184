/**
 * Every place that the application has, in walks that each begin on a new computer. A new screen adds its stops to a
 * walk in `stops/`; a new walk gets a line here and its test in `inspections/`.
 */
import type { Stop } from './stop.ts';
import { DICTATION_BAR } from './stops/dictation-bar.ts';
import { MAIN_WINDOW } from './stops/main-window.ts';
import { MEETING_PANEL } from './stops/meeting-panel.ts';
import { SIGN_IN } from './stops/sign-in.ts';

export const WALKS: Stop[][] = [[...SIGN_IN, ...MAIN_WINDOW], DICTATION_BAR, MEETING_PANEL];
