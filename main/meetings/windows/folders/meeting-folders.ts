/**
 * Every meeting lives in a folder of its own until the host has uploaded it, with a manifest that says what became of
 * it. That is all the next start has to go by after a crash.
 */
import { mkdir, readdir, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { oneAtATime } from '../../../base/one-at-a-time.ts';
import { isMissingFile } from '../../../base/record-file.ts';
import { patiently, removeFile, replaceFile } from '../../../base/replace-file.ts';
import { UUID_IN_ANY_CASE } from '../../../base/values/ids.ts';
import { numberOf, oneOf, present, readAll, recordOf, textOf } from '../../../base/values/stored-values.ts';
import { eventOf } from '../../helper/helper-messages.ts';
import type { ReportedEvent } from '../../helper/helper-protocol.ts';

const MANIFEST_FILE = 'manifest.json';
const RECORDING_FILE = 'meeting.webm';
/** Made from the recording once that has ended, and uploaded. */
const AUDIO_FILE = 'meeting.mp4';

/** "interrupted" was found still "capturing" by a later start; "discarded" is a discard that the ledger didn't take. */
const STATUSES = ['capturing', 'complete', 'incomplete', 'interrupted', 'discarded'] as const;

export interface MeetingManifest {
  schemaVersion: 1;
  meetingId: string;
  appName: string | null;
  continuesMeetingId?: string;
  startedAt: string;
  status: (typeof STATUSES)[number];
  /** Without the pauses. */
  recordedSeconds: number;
  events?: ReportedEvent[];
  endedAt?: string;
}

export type MeetingFolders = ReturnType<typeof createMeetingFolders>;

export function createMeetingFolders(directory: string) {
  const inTurn = oneAtATime();

  return {
    recordingFile: (meetingId: string) => join(directory, meetingId, RECORDING_FILE),
    audioFile: (meetingId: string) => join(directory, meetingId, AUDIO_FILE),
    prepare: () => mkdir(directory, { recursive: true }),
    create: (meetingId: string) => mkdir(join(directory, meetingId), { recursive: true }),

    /** Ids also come from the ledger, where a damaged line could name any folder: ".." is all of the user's data. */
    async remove(meetingId: string): Promise<void> {
      if (!UUID_IN_ANY_CASE.test(meetingId)) return;
      await inTurn(async () => {
        // The manifest goes last: without it no later start would find what could not be deleted now.
        for (const file of [RECORDING_FILE, AUDIO_FILE]) await removeFile(join(directory, meetingId, file));
        await patiently(() => rm(join(directory, meetingId), { recursive: true, force: true }));
      });
    },

    list: (): Promise<string[]> =>
      readdir(directory).catch((failure) => (isMissingFile(failure) ? [] : Promise.reject(failure))),

    /** As it is at this moment, after the writes before it. */
    writeManifest(manifest: MeetingManifest): Promise<void> {
      const text = JSON.stringify(manifest, null, 2);
      return inTurn(() => replaceFile(join(directory, manifest.meetingId, MANIFEST_FILE), text));
    },

    /** Nothing for a folder that holds no manifest of its own meeting. */
    async readManifest(meetingId: string): Promise<MeetingManifest | undefined> {
      try {
        const path = join(directory, meetingId, MANIFEST_FILE);
        const manifest = manifestOf(JSON.parse(await patiently(() => readFile(path, 'utf8'))));
        return manifest?.meetingId === meetingId ? manifest : undefined;
      } catch {
        return undefined;
      }
    },
  };
}

function manifestOf(value: unknown): MeetingManifest | undefined {
  const { meetingId, startedAt, events, ...stored } = recordOf(value);
  const status = oneOf(STATUSES, stored.status);
  if (typeof meetingId !== 'string' || typeof startedAt !== 'string' || !status) return undefined;
  return present({
    schemaVersion: 1,
    meetingId,
    appName: textOf(stored.appName) ?? null,
    continuesMeetingId: textOf(stored.continuesMeetingId),
    startedAt,
    status,
    recordedSeconds: numberOf(stored.recordedSeconds) ?? 0,
    events: events === undefined ? undefined : readAll(events, eventOf),
    endedAt: textOf(stored.endedAt),
  });
}
