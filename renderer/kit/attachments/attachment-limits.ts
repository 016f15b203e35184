/** How many files may be attached, and what is said where more were chosen. */
import { MAX_AGENT_FILES } from '../../../main/bridge/limits.ts';

/** One more than a message or a to-do takes, to see that a batch is too many. */
export const MAX_ATTACH_LOOK = MAX_AGENT_FILES + 1;

/** These texts name the `max`. */
export const LIMIT_TEXT = 'files.attach.limit';
export const TODO_LIMIT_TEXT = 'files.attach.limit-todo';
export const SESSION_LIMIT_TEXT = 'files.attach.limit-session';
