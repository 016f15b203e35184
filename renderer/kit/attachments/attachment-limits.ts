/** What may be attached, and how a page says what was left out. These lines are English in every language. */
import type { FileCheck } from '../../../main/agents/file-check.ts';
import {
  MAX_AGENT_FILES,
  MAX_ATTACHMENT_BYTES,
  MAX_NORIVA_FILE_BYTES,
  MAX_SESSION_FILES,
} from '../../../main/bridge/limits.ts';

/** One more than a message or a to-do takes, to see that a batch is too many. */
export const MAX_ATTACH_LOOK = MAX_AGENT_FILES + 1;

const limitText = (files: number, holder: string) => `You can attach up to ${files} files per ${holder}.`;

export const LIMIT_TEXT = limitText(MAX_AGENT_FILES, 'message');
export const TODO_LIMIT_TEXT = limitText(MAX_AGENT_FILES, 'to-do');
export const SESSION_LIMIT_TEXT = limitText(MAX_SESSION_FILES, 'session');

/** The largest file for the product's AI, or for anybody else. */
export function fileLimit(destination: 'agent' | 'noriva' = 'agent'): number {
  return destination === 'noriva' ? MAX_NORIVA_FILE_BYTES : MAX_ATTACHMENT_BYTES;
}

export type Refusal = Extract<FileCheck, { ok: false }>['reason'];

export function refusalText(name: string, reason: Refusal, limit = MAX_ATTACHMENT_BYTES): string {
  if (reason === 'unreadable') return `Couldn't read ${name}, so it wasn't added.`;
  const faults = {
    folder: 'a folder',
    empty: 'empty',
    too_large: `over ${Math.round(limit / 1024 ** 2)} MB`,
  };
  return `${name} is ${faults[reason]}, so it wasn't added.`;
}
