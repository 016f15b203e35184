import { isUploadablePath } from '../../agents/device-file.ts';
import { recordOf } from '../../conversation/values/stored-values.ts';
import { MAX_BATCH, MAX_DELETE, MAX_EXPORT, MAX_FILE_NAME, MAX_RECAP_BYTES } from '../limits.ts';
import { fail, list, matching, shortText } from './values.ts';

/** A test, not a check: a wrong name is an answer of its own. */
export function isFileName(value: unknown): value is string {
  if (typeof value !== 'string' || value.length < 1 || value.length > MAX_FILE_NAME) return false;
  return !/[/\\\0]/.test(value) && value !== '.' && value !== '..';
}

export function uploadPaths(value: unknown, most = MAX_BATCH): string[] {
  return list(value, { least: 1, most }, 'paths', (path) => (isUploadablePath(path) ? path : fail('path')));
}

export function textFiles(value: unknown): { name: string; text: string }[] {
  return list(value, { least: 1, most: MAX_DELETE }, 'files', (entry) => {
    const file = recordOf(entry);
    const text = shortText(file.text, MAX_EXPORT, 'text');
    return isFileName(file.name) ? { name: file.name, text } : fail('file name');
  });
}

const PNG_SIGNATURE = [137, 80, 78, 71, 13, 10, 26, 10];

export function recapPng(value: unknown): Uint8Array {
  if (!(value instanceof Uint8Array) || value.byteLength > MAX_RECAP_BYTES) return fail('picture');
  return PNG_SIGNATURE.every((byte, place) => value[place] === byte) ? value : fail('picture');
}

export function recapName(value: unknown): string {
  return matching(value, /^noriva-\d{4}-\d{2}-\d{2}\.png$/, 'file name');
}
