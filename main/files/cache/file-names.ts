/** The names of copies on disk. They come from other people and other systems, and must be names on every system. */
import { UNSEEN } from '../../base/values/text.ts';
import type { FileSource } from './cached-file.ts';

const MAX_NAME_BYTES = 180;
const EXTENSION = /\.[^./\\]{1,12}$/;
const WINDOWS_DEVICE = /^(?:con|prn|aux|nul|com[1-9]|lpt[1-9])(?:\.|$)/i;

/** Other applications tell a file's type by its extension, which a person may have taken off its name. */
export function cacheFileName({ name, storedName = '' }: Pick<FileSource, 'name' | 'storedName'>): string {
  return safeFileName(EXTENSION.test(name) ? name : name + (EXTENSION.exec(storedName)?.[0] ?? ''));
}

export function safeFileName(name: string): string {
  const clean = [...name]
    .filter((character) => !isControl(character))
    .join('')
    // A program could pass for a document in every file manager.
    .replace(UNSEEN, '')
    .replace(/[/\\]/g, '-')
    .replace(/[<>:"|?*]/g, '_')
    .trim()
    .replace(/^\.+/, '')
    .replace(/(?<![. ])[. ]+$/, '');
  return shorten(WINDOWS_DEVICE.test(clean) ? `_${clean}` : clean || 'file');
}

export function isControl(character: string): boolean {
  return character < ' ' || character === '\x7f';
}

function shorten(name: string): string {
  if (Buffer.byteLength(name) <= MAX_NAME_BYTES) return name;
  const extension = EXTENSION.exec(name)?.[0] ?? '';
  const stem = name.slice(0, name.length - extension.length);
  // Only whole characters are encoded into the room that is left.
  const { read } = new TextEncoder().encodeInto(
    stem,
    new Uint8Array(MAX_NAME_BYTES - Buffer.byteLength(extension)),
  );
  return stem.slice(0, read) + extension;
}

/** An id as the name of a folder. */
export function segment(id: string): string {
  return id.replace(/[^A-Za-z0-9_-]/g, '_');
}
