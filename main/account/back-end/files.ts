/** The account's files. Their bytes travel to and from signed storage addresses, not through the back end. */
import { inBatches } from '../../base/values/batches.ts';
import { mapOf, recordOf, type StoredRecord } from '../../base/values/stored-values.ts';
import type { StorageBreakdown } from '../../library/records/meeting-audio.ts';
import { type Call, del, get, given, nothing, patch, post, whole } from './operation.ts';
import { isStatus, QuarroApiError } from './quarro-api-error.ts';

const DELETE_FILES_BATCH = 100;
const UPLOAD_LINK_SECONDS = 1800;

/** A file as the back end has it. */
export interface FileRecord extends StoredRecord {
  readonly id: string;
}

export interface FilePage {
  files: FileRecord[];
  /** Every file that the account has now: the others are gone. */
  allFileIds: string[];
  syncHighWaterMark: string;
}

export interface NewFile {
  fileName: string;
  mimeType: string;
  size: number;
  directoryPath?: string;
  sessionId?: string;
  metadata?: StoredRecord;
}

function httpsAddress(value: unknown): string | undefined {
  return typeof value === 'string' && value.startsWith('https://') ? value : undefined;
}

export const files = {
  syncFiles: get(
    '/base/files/sync',
    (lastSyncTime: string) => ({
      query: { lastSyncTime, includeSessionMemberFiles: '1', includeSessionAttachmentLinks: '1' },
    }),
    whole<FilePage>,
  ),
  createFile: post(
    '/base/files',
    ({ fileName, mimeType, size, directoryPath = '/', sessionId, metadata }: NewFile) => ({
      body: {
        fileName,
        mimeType,
        directoryPath,
        ...given({ sessionId }),
        metadata: { fileAliasName: fileName, size, ...metadata },
      },
    }),
    whole<FileRecord>,
  ),
  renameFile: patch(
    '/base/files/{fileId}/rename',
    (fileId: string, name: string) => ({
      path: { fileId },
      query: { includeSessionAttachmentLinks: '1' },
      body: { newName: name },
    }),
    whole<FileRecord>,
  ),
  /** Download addresses by file id. One that isn't safe to fetch is left out. */
  getFileUrls: post(
    '/base/files/url',
    (fileIds: string[]) => ({ body: { fileIds } }),
    (answer: unknown) => mapOf(answer, httpsAddress) ?? {},
  ),
  getDocumentContent: get(
    '/base/documents/{fileId}/content',
    (fileId: string) => ({ path: { fileId } }),
    whole<{ content: string; versionId: string }>,
  ),
  /** A directory that is there already is as good as a new one. */
  createDirectory: post(
    '/base/directories',
    (path: string) => ({ body: { path } }),
    nothing,
    (failure) => {
      if (!isStatus(failure, 409)) throw failure;
    },
  ),
  getAudioStorageBreakdown: get('/base/audio/storage-breakdown', () => ({}), whole<StorageBreakdown>),
};

export const fileSteps = {
  createPutUrl: post(
    '/base/files/put-url',
    (fileId: string, size: number) => ({
      body: { fileIds: [fileId], expiresIn: UPLOAD_LINK_SECONDS, size },
    }),
    recordOf,
  ),
  deleteFileBatch: del(
    '/base/files',
    (fileIds: string[]) => ({ body: { fileIds } }),
    /** The HTTP status for each file. */
    whole<Record<string, number>>,
  ),
};

/** The address to which the file's bytes go. */
export async function getFilePutUrl(call: Call, fileId: string, size: number): Promise<string> {
  const addresses = await call(fileSteps.createPutUrl, fileId, size);
  const address = httpsAddress(addresses[fileId]);
  if (!address) throw new QuarroApiError(500);
  return address;
}

export async function deleteFiles(call: Call, fileIds: readonly string[]): Promise<Record<string, number>> {
  const statuses: Record<string, number> = {};
  for (const batch of inBatches(fileIds, DELETE_FILES_BATCH)) {
    Object.assign(statuses, await call(fileSteps.deleteFileBatch, batch));
  }
  return statuses;
}
