/** The account's files and folders. Their bytes travel to and from signed addresses. */
import { randomUUID } from 'node:crypto';
import type { FileRecord } from '../../../../main/account/back-end/files.ts';
import { numberOf, type StoredRecord } from '../../../../main/base/values/stored-values.ts';
import { Refusal } from '../../server/router.ts';
import { readAddress, writeAddress } from '../../storage/signed-addresses.ts';
import { PLAN_LIMITS } from '../account/plan-limits.ts';
import type { Asked, Routes } from '../call.ts';
import { dropRow, putRow, rowWith } from '../rows.ts';

export interface StoredFile extends FileRecord {
  readonly name: string;
  readonly mimeType: string;
  /** Bytes. */
  readonly size: number;
  readonly createTime: string;
  readonly updateTime: string;
  readonly ownerUserId: string;
  readonly directoryPath: string;
  readonly sessionId?: string;
  readonly metadata: StoredRecord;
}

const YEAR = 365 * 24 * 60 * 60 * 1000;
const MONTH = 30 * 24 * 60 * 60 * 1000;

/**
 * A sync returns the rows changed after the caller's time, along with the ids of all files. A
 * deleted file leaves no row behind, so a caller learns of it by its id missing from that list.
 */
export const filesRoutes = {
  'GET /base/files/sync': ({ account, query }) => ({
    files: account.files.filter(({ updateTime }) => updateTime > query.lastSyncTime),
    allFileIds: account.files.map(({ id }) => id),
    syncHighWaterMark: account.changedAt,
  }),

  'POST /base/files': (call) => {
    const { account, person, body } = call;
    const { fileName: name, mimeType, directoryPath, sessionId, metadata } = body;
    // The directory has to exist before a file can be made in it.
    if (!account.directories.includes(directoryPath)) throw new Refusal(404, 'directory_not_found');
    // The announced size counts until the bytes come, when noteWritten sets the real one. Without
    // an announced size the file counts as 0.
    const size = numberOf(metadata.size) ?? 0;
    // The sum may reach the limit but not pass it. With 90 of 100 used, a file of 10 goes in and
    // one of 11 is refused.
    if (storedBytes(call) + size > PLAN_LIMITS[account.plan.id].storage)
      throw new Refusal(429, 'storage_full');
    const time = call.stamp();
    return putRow(account.files, {
      id: randomUUID(),
      name,
      mimeType,
      size,
      createTime: time,
      updateTime: time,
      ownerUserId: person.id,
      directoryPath,
      sessionId,
      metadata,
    });
  },

  'PATCH /base/files/{fileId}/rename': (call) => {
    const { id, directoryPath, metadata } = rowWith(call.account.files, call.path.fileId);
    // Trimmed first, so a name of blanks alone is refused as empty.
    const name = call.body.newName.trim();
    if (!name || /[/\\]/.test(name)) throw new Refusal(400, 'invalid_name');
    // The file itself is left out, so giving it its present name again passes. Names are compared
    // exactly and within one directory, so `Notes.md` and `notes.md` can lie side by side.
    const isTaken = call.account.files.some(
      (other) => other.id !== id && other.name === name && other.directoryPath === directoryPath,
    );
    if (isTaken) throw new Refusal(409, 'name_taken');
    // The name is held in the row and again in the metadata, and both have to change together.
    return changeFile(call, id, { name, metadata: { ...metadata, fileAliasName: name } });
  },

  'DELETE /base/files': (call) => {
    const { account, body } = call;
    const statusOf = (id: string) => {
      // The lock is asked about before the row, so a locked id gets 403 whether or not there is
      // such a file.
      if (account.locked.includes(id)) return 403;
      return dropRow(account.files, id) ? 204 : 404;
    };
    // A removed row cannot carry a new update time, so the stamp is made by itself, once for the
    // whole batch.
    call.stamp();
    return Object.fromEntries(body.fileIds.map((id) => [id, statusOf(id)]));
  },

  'POST /base/files/url': (call) => {
    // Unknown ids are left out of the answer, while the put-url call refuses them through rowWith.
    const known = call.body.fileIds.filter((id) => call.account.files.some((file) => file.id === id));
    return Object.fromEntries(known.map((id) => [id, readAddress(call, id)]));
  },
  'POST /base/files/put-url': (call) => {
    const { fileIds, expiresIn } = call.body;
    return Object.fromEntries(
      fileIds.map((id) => [rowWith(call.account.files, id).id, writeAddress(call, id, expiresIn)]),
    );
  },

  'GET /base/documents/{fileId}/content': (call) => {
    const { id, metadata } = rowWith(call.account.files, call.path.fileId);
    const bytes = call.contents.read(id);
    // A file whose bytes have not come yet has nothing to read and is refused like an unknown
    // document.
    if (!bytes || typeof metadata.versionId !== 'string') throw new Refusal(404, 'document_not_found');
    return { content: bytes.toString(), versionId: metadata.versionId };
  },

  'POST /base/directories': ({ account, body }) => {
    if (account.directories.includes(body.path)) throw new Refusal(409, 'directory_exists');
    account.directories.push(body.path);
    return {};
  },

  'GET /base/audio/storage-breakdown': ({ account, now }) => {
    const audio = account.files.filter(isAudio);
    const olderThan = (age: number) => {
      // The ages overlap: audio from 400 days ago counts under `1y` and under `30d`, so the two
      // must not be added up.
      const old = audio.filter(({ createTime }) => Date.parse(createTime) < now - age);
      return { count: old.length, bytes: bytesOf(old) };
    };
    return {
      audioBytes: bytesOf(audio),
      otherBytes: bytesOf(account.files) - bytesOf(audio),
      freeable: { '1y': olderThan(YEAR), '30d': olderThan(MONTH) },
    };
  },
} satisfies Partial<Routes>;

/**
 * Gives the file a new update time, by which the next sync finds it. The time is spread last, so
 * `changes` cannot set it. Fields are replaced whole, so a caller that changes one metadata key
 * has to pass the others along.
 */
export function changeFile({ account, stamp }: Asked, id: string, changes: Partial<StoredFile>): StoredFile {
  return putRow(account.files, { ...rowWith(account.files, id), ...changes, updateTime: stamp() });
}

/** The bytes of a file have come, which makes a new version of it. */
export function noteWritten(asked: Asked, id: string, size: number): void {
  const { metadata } = rowWith(asked.account.files, id);
  // One id serves as tag and version, and is new for each upload even when the bytes are the same.
  const version = randomUUID();
  changeFile(asked, id, { size, metadata: { ...metadata, r2ETag: version, versionId: version } });
}

/**
 * Counts files still waiting for their bytes by their announced size, so uploads under way already
 * take up room.
 */
export function storedBytes({ account }: Asked): number {
  return bytesOf(account.files);
}

function bytesOf(files: readonly StoredFile[]): number {
  return files.reduce((sum, { size }) => sum + size, 0);
}

function isAudio({ mimeType }: StoredFile): boolean {
  return mimeType.startsWith('audio/');
}
