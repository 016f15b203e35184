/*
 * Hands the sign-in stops, then those of the main window, to inspect.
 */
import { inspect } from '../inspection.ts';
import { MAIN_WINDOW } from '../stops/main-window.ts';
import { SIGN_IN } from '../stops/sign-in.ts';

inspect([...SIGN_IN, ...MAIN_WINDOW]);
