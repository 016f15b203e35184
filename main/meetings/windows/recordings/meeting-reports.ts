/**
 * Hands meetings that are over to the host: with their audio, or as discarded. A meeting's folder stays until the host
 * says "done", so whatever a run could not hand over, the next one finds and reports again.
 */
import type { Stats } from 'node:fs';
import { stat } from 'node:fs/promises';
import { t } from '../../../../catalogs/app-language.ts';
import { oneAtATime } from '../../../base/one-at-a-time.ts';
import { isMissingFile } from '../../../base/record-file.ts';
import { moveFile, patiently } from '../../../base/replace-file.ts';
import type { MeetingAudio } from '../../helper/helper-protocol.ts';
import { discards, forgetDiscard, recordDiscard } from '../folders/discard-ledger.ts';
import type { MeetingFolders, MeetingManifest } from '../folders/meeting-folders.ts';
import type { remuxOpusWebm } from '../folders/remux.ts';
import type { HelperContext } from '../helper-context.ts';

const DISCARD_FAILED = 'dialogs.meeting-discard-failed';

interface MeetingReportsDeps {
  context: HelperContext;
  folders: MeetingFolders;
  ledger: string;
  remux: typeof remuxOpusWebm;
  reportedWithAudio: (meetingId: string) => void;
}

export type MeetingReports = ReturnType<typeof createMeetingReports>;

export function createMeetingReports({
  context,
  folders,
  ledger,
  remux,
  reportedWithAudio,
}: MeetingReportsDeps) {
  const { emit, log, complain, tellIfFull, now } = context;
  /** Apart from the helper's queue: a long recording's conversion holds up no command. */
  const inTurn = oneAtATime();
  const finalization = new AbortController();
  const { signal } = finalization;
  const pendingDiscards = new Set<string>();

  function queue(manifest: MeetingManifest): void {
    const { meetingId } = manifest;
    inTurn(() => report(manifest)).catch((failure) =>
      defer(meetingId, failure, 'could not report finished audio'),
    );
  }

  function defer(meetingId: string, failure: unknown, what: string): void {
    if (signal.aborted) return;
    complain(failure, what);
    emit({ type: 'meetingDeferred', meetingId });
  }

  async function report(manifest: MeetingManifest): Promise<void> {
    if (signal.aborted) return;
    const { meetingId, status, startedAt, appName, events = [] } = manifest;
    const source = folders.recordingFile(meetingId);
    const file = folders.audioFile(meetingId);
    const recording = await statOf(source);
    if (recording && !(await statOf(file))) {
      try {
        await remux(source, file, moveFile, signal);
      } catch (failure) {
        // Of a recording that broke off for it, that was said already.
        if (status !== 'incomplete') tellIfFull(failure);
        return defer(meetingId, failure, `${meetingId} could not be finished`);
      }
    }
    const audio = await audioOf(manifest, file, await statOf(file), recording);
    if (signal.aborted) return;
    emit({ type: 'meeting', meetingId, status, startedAt, appName, audio, events });
    if (audio) reportedWithAudio(meetingId);
  }

  /** Whether the discard is on the disk, where it outlasts a crash. */
  async function decideDiscard(manifest: MeetingManifest): Promise<boolean> {
    try {
      await recordDiscard(ledger, manifest.meetingId).catch((failure) => {
        complain(failure, 'the discard ledger could not be written');
        const { endedAt = new Date(now()).toISOString() } = manifest;
        return folders.writeManifest({ ...manifest, status: 'discarded', endedAt });
      });
      return true;
    } catch (failure) {
      complain(failure, 'the discard could not be recorded');
      emit({ type: 'discardFailed', message: t(DISCARD_FAILED) });
      return false;
    }
  }

  function reportDiscarded(known: Pick<MeetingManifest, 'meetingId'> & Partial<MeetingManifest>): void {
    const { meetingId, startedAt = new Date(now()).toISOString(), appName = null } = known;
    if (pendingDiscards.has(meetingId)) return;
    pendingDiscards.add(meetingId);
    log('meeting discarded');
    emit({ type: 'meeting', meetingId, status: 'discarded', startedAt, appName, audio: null, events: [] });
  }

  /**
   * Reports the meetings that a crash left. Without the ledger none is: any of them could be one that was discarded.
   */
  async function recover(): Promise<void> {
    const found = await Promise.all([folders.list(), discards(ledger)]).catch((failure) =>
      complain(failure, 'meetings left on disk not read'),
    );
    if (!found) return;
    const [left, discarded] = found;
    for (const meetingId of discarded) reportDiscarded({ meetingId });
    for (const meetingId of left.filter((name) => !discarded.has(name))) {
      const manifest = await folders.readManifest(meetingId);
      if (manifest?.status === 'capturing') {
        manifest.status = 'interrupted';
        // One that still says "capturing" is only found interrupted once more.
        await folders
          .writeManifest(manifest)
          .catch((failure) => complain(failure, 'the manifest could not be saved'));
      }
      if (manifest?.status === 'discarded') reportDiscarded(manifest);
      else if (manifest) queue(manifest);
    }
  }

  async function done(meetingId: string): Promise<void> {
    await folders.remove(meetingId);
    if (pendingDiscards.delete(meetingId)) await forgetDiscard(ledger, meetingId);
  }

  return {
    queue,
    decideDiscard,
    reportDiscarded,
    recover,
    done,
    cancel: () => finalization.abort(),
    settled: () => inTurn(async () => undefined),
  };
}

function statOf(path: string): Promise<Stats | undefined> {
  return patiently(() => stat(path)).catch((failure) =>
    isMissingFile(failure) ? undefined : Promise.reject(failure),
  );
}

async function soundSeconds(file: string): Promise<number> {
  const recordings = await import('../folders/remux.ts');
  return recordings.soundSeconds(file);
}

async function audioOf(
  { status, recordedSeconds, startedAt }: MeetingManifest,
  file: string,
  audio: Stats | undefined,
  recording = audio,
): Promise<MeetingAudio | null> {
  if (!audio?.size || !recording) return null;
  // A crash before the first checkpoint has left no length but the time of the last write.
  const isUnmeasured = status === 'interrupted' && recordedSeconds === 0;
  const measured = isUnmeasured ? (recording.mtimeMs - Date.parse(startedAt)) / 1_000 : recordedSeconds;
  // After somebody has set the clock back, the last write may lie before the start.
  const durationSeconds = measured > 0 ? measured : await soundSeconds(file);
  return durationSeconds > 0 ? { file, durationSeconds } : null;
}
