/*
 * Checks the files that a page wants to upload or send, and the names and paths it gives for them.
 * The kind of an entry picks its way: a library file needs just its id, a file already sent is
 * read field by field, and the rest goes to deviceFile. Lists for sending share one limit on their
 * number through fewFiles. A wrong entry fails the request and isn't skipped.
 */
import { recordOf } from '../../base/values/stored-values.ts';
import type { FileReference } from '../../conversation/message/handed-context.ts';
import { deviceSendFile, isUploadablePath } from '../../files/device-file.ts';
import type { AgentSendFile, DeviceFile, SendFile } from '../../files/send-file.ts';
import { MAX_ATTACHMENT_BYTES } from '../../files/uploads/file-limits.ts';
import { MAX_AGENT_FILES, MAX_BATCH, MAX_FILE_NAME } from '../limits.ts';
import { boundedString, type Check, fail, list, uuid } from './values.ts';

/** A test, not a check: a wrong name is an answer of its own. */
export function isFileName(value: unknown): value is string {
  if (typeof value !== 'string' || value.length < 1 || value.length > MAX_FILE_NAME) return false;
  // Separators and the NUL character can't be part of a single name, and "." and ".." mean
  // folders. Dots within a name are fine, as in "a..b".
  return !/[/\\\0]/.test(value) && value !== '.' && value !== '..';
}

export function uploadPaths(value: unknown, most = MAX_BATCH): string[] {
  // An upload needs at least one path, whereas fewFiles asks for no least number.
  return list(value, { least: 1, most }, 'paths', (path) => (isUploadablePath(path) ? path : fail('path')));
}

function fewFiles<File>(value: unknown, check: Check<File>): File[] {
  return list(value, { most: MAX_AGENT_FILES }, 'files', check);
}

function uploadFile(value: unknown, maxBytes = MAX_ATTACHMENT_BYTES): SendFile {
  const { kind, fileId } = recordOf(value);
  // A kind that isn't known goes this way too, and deviceFile refuses it if it can't be read.
  return kind === 'library' ? { kind, fileId: uuid(fileId) } : deviceFile(value, maxBytes);
}

/** A file that the library doesn't have yet. */
export function deviceFile(value: unknown, maxBytes = MAX_ATTACHMENT_BYTES): DeviceFile {
  // The kind only chooses the word in the failure; deviceSendFile decides whether the file is
  // taken.
  const isPath = recordOf(value).kind === 'path';
  return deviceSendFile(value, maxBytes) ?? fail(isPath ? 'path' : 'file');
}

export function sendFiles(value: unknown, maxBytes: number): SendFile[] {
  return fewFiles(value, (file) => uploadFile(file, maxBytes));
}

export function messageFiles(value: unknown): AgentSendFile[] {
  return fewFiles(value, (entry) => {
    const { kind, file } = recordOf(entry);
    // A sent file lies one level down, under "file", while for the other kinds the entry is the
    // file itself. Those get the default size limit, where sendFiles passes on its caller's.
    return kind === 'sent' ? { kind, file: sentFile(file) } : uploadFile(entry);
  });
}

function sentFile(value: unknown): FileReference {
  const { id, name, mime, bytes } = recordOf(value);
  const isFile = typeof name === 'string' && typeof mime === 'string' && typeof bytes === 'number';
  // The size must be a whole number, which rules out NaN and fractions. Zero passes, so an empty
  // file can be referred to.
  if (!isFile || !Number.isInteger(bytes) || bytes < 0) return fail('file');
  return {
    id: uuid(id),
    name: boundedString(name, MAX_FILE_NAME, 'file'),
    mime: boundedString(mime, MAX_FILE_NAME, 'file'),
    bytes,
  };
}
