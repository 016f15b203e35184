/** A look at the files that a person chose, before they go along. It never fails: every problem is a reason. */
import { access, constants, stat } from 'node:fs/promises';
import type { FileCheck } from '../file-check.ts';
import { MAX_ATTACHMENT_BYTES, type Refusal } from './file-limits.ts';
import { fileNameOf } from './file-name.ts';
import { mimeTypeFor } from './mime-types.ts';

export async function inspectFile(path: string, maxBytes = MAX_ATTACHMENT_BYTES): Promise<FileCheck> {
  const name = fileNameOf(path);
  const refused = (reason: Refusal): FileCheck => ({ ok: false, name, reason });
  try {
    const file = await stat(path);
    if (file.isDirectory()) return refused('folder');
    if (!file.isFile()) return refused('unreadable');
    if (file.size === 0) return refused('empty');
    if (file.size > maxBytes) return refused('too_large');
    await access(path, constants.R_OK);
    return { ok: true, path, name, mime: mimeTypeFor(name), bytes: file.size };
  } catch {
    return refused('unreadable');
  }
}

/** Looks at files in the order of their paths, and makes pictures a thumbnail where they give one. */
export function checkFiles(
  paths: readonly string[],
  thumbnail: (path: string) => Promise<string | undefined>,
  maxBytes = MAX_ATTACHMENT_BYTES,
): Promise<FileCheck[]> {
  return Promise.all(
    paths.map(async (path) => {
      const check = await inspectFile(path, maxBytes);
      if (!check.ok || !check.mime.startsWith('image/')) return check;
      const thumb = await thumbnail(path).catch(() => undefined);
      return thumb ? { ...check, thumb } : check;
    }),
  );
}
