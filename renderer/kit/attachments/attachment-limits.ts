/** How many files may be attached, and how a page says what was left out. These lines are English in every language. */
import { MAX_AGENT_FILES, MAX_SESSION_ATTACHMENTS } from '../../../main/bridge/limits.ts';

/** One more than a message or a to-do takes, to see that a batch is too many. */
export const MAX_ATTACH_LOOK = MAX_AGENT_FILES + 1;

const limitText = (files: number, holder: string) => `You can attach up to ${files} files per ${holder}.`;

export const LIMIT_TEXT = limitText(MAX_AGENT_FILES, 'message');
export const TODO_LIMIT_TEXT = limitText(MAX_AGENT_FILES, 'to-do');
export const SESSION_LIMIT_TEXT = limitText(MAX_SESSION_ATTACHMENTS, 'session');
