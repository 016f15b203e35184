/** How large a file may be, and the sentence for one that is left out. */

import { t } from '../../../catalogs/app-language.ts';
import type { FileCheck } from '../file-check.ts';

const MIB = 1024 * 1024;

export const MAX_ATTACHMENT_BYTES = 20 * MIB;
/** A file for the product AI, or for the account's own files. */
export const MAX_NORIVA_FILE_BYTES = 500 * MIB;

/** The largest file for the product's AI, or for anybody else. */
export function fileLimit(destination: 'agent' | 'noriva' = 'agent'): number {
  return destination === 'noriva' ? MAX_NORIVA_FILE_BYTES : MAX_ATTACHMENT_BYTES;
}

export type Refusal = Extract<FileCheck, { ok: false }>['reason'];

export function refusalText(name: string, reason: Refusal, maxBytes = MAX_ATTACHMENT_BYTES): string {
  return t(`files.attach.refused.${reason}`, { name, size: Math.round(maxBytes / MIB) });
}
