import { filledText, numberOf, oneOf, present, recordOf, textOf } from '../../base/values/stored-values.ts';

export const OUTPUT_ID = /^out_[A-Za-z0-9_-]{22}$/;
export const ATTACHMENT_ID = /^att_[A-Za-z0-9_-]{22}$/;

/** The kind of agent that made the file. */
export const OUTPUT_SOURCES = ['claude', 'codex', 'tovra', 'acp', 'noriva'] as const;
/** What the turn did with the file. */
export const OUTPUT_ORIGINS = ['created', 'changed', 'attached'] as const;
/** Where the bytes are: on their way, on the back end, too large to keep, on that computer only, or gone. */
export const OUTPUT_STATES = ['pending', 'stored', 'large', 'local', 'gone'] as const;

/** What pages may ask for an agent's output, and for a file that an agent changed. */
export const OUTPUT_ACTIONS = ['open', 'preview', 'reveal', 'browser', 'share', 'save', 'copy-path'] as const;
export type OutputAction = (typeof OUTPUT_ACTIONS)[number];
export const CHANGE_ACTIONS = ['open', 'reveal', 'copy-path'] as const;
export type ChangeAction = (typeof CHANGE_ACTIONS)[number];

/** A file that an agent produced. */
export interface AgentOutput {
  id: string;
  name: string;
  mime: string;
  bytes: number;
  source: (typeof OUTPUT_SOURCES)[number];
  origin: (typeof OUTPUT_ORIGINS)[number];
  /** Where it lies in the conversation's shared folder. */
  path: string;
  sha256: string;
  state?: (typeof OUTPUT_STATES)[number];
}

/** One failing field drops the output whole: half a file reference opens nothing, or the wrong thing. */
export function toOutput(value: unknown): AgentOutput | undefined {
  const output = recordOf(value);
  const id = textOf(output.id);
  const name = filledText(output.name);
  const mime = textOf(output.mime);
  const bytes = numberOf(output.bytes);
  const source = oneOf(OUTPUT_SOURCES, output.source);
  const origin = oneOf(OUTPUT_ORIGINS, output.origin);
  const path = textOf(output.path);
  const sha256 = textOf(output.sha256);
  if (id === undefined || !OUTPUT_ID.test(id) || name === undefined || mime === undefined) return undefined;
  if (bytes === undefined || bytes < 0 || !source || !origin || sha256 === undefined) return undefined;
  if (path === undefined || !isFolderRelative(path)) return undefined;
  const state = oneOf(OUTPUT_STATES, output.state);
  return present<AgentOutput>({ id, name, mime, bytes, source, origin, path, sha256, state });
}

/** A path that stays inside the folder it is read against. */
export function isFolderRelative(path: string): boolean {
  if (path === '' || path.length > 1024 || path.startsWith('/') || /^[A-Za-z]:/.test(path)) return false;
  if (path.includes('\\') || path.includes('\0')) return false;
  return path.split('/').every((segment) => segment !== '' && segment !== '..');
}
