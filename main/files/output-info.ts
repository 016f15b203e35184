import type { PreparedFile } from './file-check.ts';

/** Where an agent's output is, and a word on what it holds when it is here. */
export type OutputInfo =
  { here: 'local'; line?: string; rows?: number; pages?: number } | { here: 'gone' | 'elsewhere' };

export interface OutputInfos {
  readonly [outputId: string]: OutputInfo;
}

export type PreparedOutput = ({ ok: true } & PreparedFile) | { ok: false; reason: 'gone' | 'unavailable' };

export const OUTPUT_PLACES = ['inline', 'viewer'] as const;
export type OutputPlace = (typeof OUTPUT_PLACES)[number];
