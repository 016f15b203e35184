import { isAbsolute } from 'node:path';
import { recordOf } from '../base/values/stored-values.ts';
import type { DeviceFile } from './send-file.ts';

const LONGEST_PATH = 4096;

export function isUploadablePath(value: unknown): value is string {
  return typeof value === 'string' && value.length < LONGEST_PATH && isAbsolute(value);
}

/** A file of this computer, or one that was pasted, as a page names it; nothing for anything else. */
export function deviceSendFile(value: unknown, maxBytes: number): DeviceFile | undefined {
  const { kind, path, name, mime, bytes } = recordOf(value);
  if (kind === 'path') return isUploadablePath(path) ? { kind, path } : undefined;
  if (kind !== 'pasted' || !isText(name, 255) || !isText(mime, 100)) return undefined;
  const fits = bytes instanceof Uint8Array && bytes.byteLength >= 1 && bytes.byteLength <= maxBytes;
  return fits ? { kind, name, mime, bytes } : undefined;
}

function isText(value: unknown, most: number): value is string {
  return typeof value === 'string' && value.length >= 1 && value.length <= most;
}
