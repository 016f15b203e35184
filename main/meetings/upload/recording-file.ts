/** A meeting's recording as a file of the account: its record, its bytes, and its removal. */
import { createHash } from 'node:crypto';
import { openAsBlob } from 'node:fs';
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import { recordingKey } from '../../live/session/meeting-title.ts';
import type { FinishedMeeting } from '../host/finished-meeting.ts';

const RECORDINGS_DIRECTORY = '/recordings';
const AUDIO_MIME_TYPE = 'audio/mp4';
const AUDIO_ARTIFACT = 'opus_mp4';
/**
 * Only this much from the start of a recording is read for its fingerprint, so a long one costs no
 * more memory than a short one.
 */
const SAMPLE_BYTES = 65_536;

export type FileApi = Pick<
  QuarroApi,
  'createRootDirectory' | 'createDirectory' | 'createFile' | 'getFilePutUrl' | 'uploadObject' | 'deleteFiles'
>;

export function durationMillisOf({ audio }: FinishedMeeting): number {
  // Seconds become whole milliseconds: 12.3456 gives 12346. The file record, the link to a session
  // and the library row all take the length from here, so they agree.
  return Math.round(audio.durationSeconds * 1000);
}

/** Gives the file's id. */
export async function createFileRecord(
  api: FileApi,
  meeting: FinishedMeeting,
  owner: string,
): Promise<string> {
  const recording = await openAsBlob(meeting.audio.file);
  const fileName = `${meeting.meetingId}.mp4`;
  // The root is asked for first, then the directory, then the file record that names this
  // directory as its path.
  await api.createRootDirectory();
  await api.createDirectory(RECORDINGS_DIRECTORY);
  const { id } = await api.createFile({
    fileName,
    mimeType: AUDIO_MIME_TYPE,
    directoryPath: RECORDINGS_DIRECTORY,
    size: recording.size,
    metadata: {
      localFileId: recordingKey(meeting.meetingId),
      contentFingerprint: await fingerprint(owner, fileName, recording),
      durationMillis: durationMillisOf(meeting),
      capturedAt: meeting.startedAt,
      audioProcessed: false,
      audioProcessingPipeline: 'none',
      audioProcessingArtifact: AUDIO_ARTIFACT,
    },
  });
  return id;
}

/**
 * The digest covers owner, name, size and the first 65,536 bytes, or all of a shorter file.
 * Changing any of these, or their order, changes the digest of the same recording.
 */
export async function fingerprint(owner: string, fileName: string, recording: Blob): Promise<string> {
  const sample = Buffer.from(await recording.slice(0, SAMPLE_BYTES).arrayBuffer()).toString('base64');
  return createHash('sha256').update(`${owner}|${fileName}|${recording.size}|${sample}`).digest('hex');
}

/** The file is read as it goes up: hours of sound are never in memory at once. */
export async function putAudioBytes(api: FileApi, fileId: string, path: string): Promise<void> {
  const recording = await openAsBlob(path);
  // The announced size and the bytes sent come from the same Blob.
  await api.uploadObject(await api.getFilePutUrl(fileId, recording.size), recording, AUDIO_MIME_TYPE);
}

/** Deletes a recording. One that is gone already counts as deleted. */
export async function deleteRecording(api: FileApi, fileIds: readonly (string | undefined)[]): Promise<void> {
  // A caller may name one file twice or not at all: ['a', 'a'] and [undefined, 'a'] both become
  // ['a'].
  const ids = [...new Set(fileIds)].filter((id) => id !== undefined);
  const statuses = await api.deleteFiles(ids);
  for (const id of ids) {
    const status = statuses[id];
    // An id that the answer leaves out has no status and throws as well, so silence never counts
    // as a deletion.
    if (status === 200 || status === 204 || status === 404) continue;
    throw new Error(`The meeting's file was not deleted (${status ?? 'no answer'}).`);
  }
}
