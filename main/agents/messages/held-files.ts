/**
 * The files of a message at the moment when it is written. All of them are looked at before any is taken, and pasted
 * bytes get a copy on disk, so that the outbox can name every file by where it is.
 */
import { mkdir, rm, writeFile } from 'node:fs/promises';
import { dirname, join, resolve, win32 } from 'node:path';
import { namesIn } from '../../account/stores/encrypted-database.ts';
import type { FileReference } from '../../conversation/message/handed-context.ts';
import type { KeptAttachment, KeptFile } from '../../conversation/message-list/kept-writes.ts';
import type { AgentSendFile, SendFile } from '../../files/send-file.ts';
import { MAX_ATTACHMENT_BYTES, type Refusal, refusalText } from '../../files/uploads/file-limits.ts';
import { inspectFile } from '../../files/uploads/inspect-file.ts';
import { mimeTypeFor } from '../../files/uploads/mime-types.ts';
import { AgentsError } from '../agents-error.ts';
import type { LocalThumbnails } from './local-thumbnails.ts';

export interface HeldFilesDeps {
  /** The copy on this computer of a file of the library. */
  files: { source: (fileId: string) => Promise<{ path: string; name: string; size: number }> };
  /** The folder for copies of pasted files. */
  keptFiles: string;
  thumbnails: LocalThumbnails;
  newId: () => string;
}

type Inspected = Omit<FileReference, 'id'> & ({ path: string; fileId?: string } | { pasted: Uint8Array });

export async function holdFiles(
  given: readonly AgentSendFile[],
  deps: HeldFilesDeps,
): Promise<KeptAttachment[]> {
  const inspected = await Promise.all(
    given.map((file) => (file.kind === 'sent' ? file.file : inspect(file, deps))),
  );
  const held: KeptAttachment[] = [];
  for (const file of inspected) held.push('id' in file ? file : await take(file, deps));
  return held;
}

/** How a later message takes a held file. */
export function keptFileOf({ from, ...file }: KeptAttachment): KeptFile {
  if (!from) return { kind: 'sent', file };
  return 'path' in from ? { kind: 'path', path: from.path } : { kind: 'library', fileId: from.fileId };
}

/** A file of the user's own is never touched. */
export async function dropPastedCopy({ from }: KeptAttachment, keptFiles: string): Promise<void> {
  const folder = from && 'path' in from ? dirname(resolve(from.path)) : undefined;
  if (!folder || dirname(folder) !== resolve(keptFiles)) return;
  // A copy that stays behind is no reason to hold a message back.
  await rm(folder, { recursive: true, force: true }).catch(() => undefined);
}

/**
 * A message may go without its files having gone up, as when its conversation is deleted. Answers what removes the
 * copies that lie there by now and with which no message of any account waits.
 */
export function leftCopies(keptFiles: string): (everyWrite: () => readonly object[]) => Promise<void> {
  const copies = namesIn(keptFiles);
  return async (everyWrite) => {
    if (copies.length === 0) return;
    const waiting = JSON.stringify(everyWrite());
    const left = copies.filter((id) => !waiting.includes(id));
    await Promise.all(left.map((id) => rm(join(keptFiles, id), { recursive: true, force: true })));
  };
}

export function refusedFile(name: string, reason: Refusal, cause?: unknown): AgentsError {
  return new AgentsError(refusalText(name, reason), { refused: true, cause });
}

async function inspect(file: SendFile, { files }: HeldFilesDeps): Promise<Inspected> {
  if (file.kind === 'pasted') {
    return fitting({ name: file.name, mime: file.mime, bytes: file.bytes.length, pasted: file.bytes });
  }
  if (file.kind === 'library') {
    const { path, name, size } = await files.source(file.fileId);
    return fitting({ name, mime: mimeTypeFor(name), bytes: size, path, fileId: file.fileId });
  }
  const check = await inspectFile(file.path);
  if (!check.ok) throw refusedFile(check.name, check.reason);
  return check;
}

function fitting(file: Inspected): Inspected {
  if (file.bytes === 0) throw refusedFile(file.name, 'empty');
  if (file.bytes > MAX_ATTACHMENT_BYTES) throw refusedFile(file.name, 'too_large');
  return file;
}

async function take(file: Inspected, deps: HeldFilesDeps): Promise<KeptAttachment> {
  const { name, mime, bytes } = file;
  const id = deps.newId();
  const { path, fileId } = 'pasted' in file ? { path: await copyPasted(name, file.pasted, deps) } : file;
  void deps.thumbnails.make({ id, mime }, path);
  return { id, name, mime, bytes, from: fileId === undefined ? { path } : { fileId } };
}

async function copyPasted(
  name: string,
  bytes: Uint8Array,
  { keptFiles, newId }: HeldFilesDeps,
): Promise<string> {
  const folder = join(keptFiles, newId());
  // The name is a page's word. Either kind of slash ends a folder in it, and dots alone name no file.
  const path = join(folder, win32.basename(name).replace(/^\.*$/, 'pasted'));
  await mkdir(folder, { recursive: true, mode: 0o700 });
  await writeFile(path, bytes, { mode: 0o600 });
  return path;
}
