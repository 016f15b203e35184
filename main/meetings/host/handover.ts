/**
 * The way of a meeting from the helper to the queue of uploads: whose it is, that its report is still to come, and
 * what the report means.
 */
import type { Now } from '../../base/schedule.ts';
import { instantOf } from '../../base/values/instants.ts';
import type { ActiveMeeting } from '../active-meeting.ts';
import type { MeetingReport } from '../helper/helper-protocol.ts';
import { captureTrouble, troubleCode } from './capture-trouble.ts';
import type { HelperRun } from './helper-runs.ts';
import { createUploadQueue, keepingOwners, type UploadQueueDeps } from './upload-queue.ts';

export interface HandoverDeps extends UploadQueueDeps {
  /** The user threw the meeting away. */
  discarded: (meetingId: string) => void;
  reportTrouble: (trouble: string) => void;
  now: Now;
}

export function createHandover(deps: HandoverDeps) {
  const { owners, reportTrouble, log } = deps;
  const queue = createUploadQueue(deps);
  /** Over, and not yet reported. A helper need not name its meetings. */
  const handoffs = new Set<string | undefined>();
  /** The owners that are still being asked for. */
  const tagging = new Map<string, Promise<void>>();
  /** The recordings whose trouble this run has told already. */
  const deferred = new Set<string | undefined>();
  /** What the helper's present run has reported, or could not finish. */
  const onDisk = new Set<string>();

  function noteOwner(meetingId: string, run: HelperRun): void {
    if (hasOwner(meetingId) || tagging.has(meetingId)) return;
    const tagged = tag(meetingId, run).catch(() => undefined);
    tagging.set(meetingId, tagged);
    void tagged.then(() => tagging.delete(meetingId));
  }

  function hasOwner(meetingId: string): boolean {
    try {
      return owners.get(meetingId) !== undefined;
    } catch {
      return false;
    }
  }

  async function tag(meetingId: string, run: HelperRun): Promise<void> {
    // A run may begin before the sign-in knows whose it is. It ends with that sign-in, so the answer still holds.
    const owner = (await run.owner) ?? (run.isListening() ? await deps.account() : undefined);
    if (owner) keepingOwners(log, () => owners.set(meetingId, owner));
  }

  function arrived(meetingId: string | undefined): void {
    handoffs.delete(undefined);
    handoffs.delete(meetingId);
  }

  function tellTrouble({ events }: MeetingReport): void {
    const trouble = captureTrouble(events);
    if (trouble) reportTrouble(trouble);
  }

  function discard(report: MeetingReport, run: HelperRun): void {
    const { meetingId } = report;
    tellTrouble(report);
    queue.remove(meetingId);
    keepingOwners(log, () => owners.delete(meetingId));
    try {
      deps.discarded(meetingId);
    } catch {
      // Without its answer the helper reports it again at its next start.
      log('[meeting] finalization deferred: host metadata could not be read or persisted');
      return;
    }
    run.send({ type: 'done', meetingId });
  }

  function enqueue(report: MeetingReport, run: HelperRun): void {
    const { meetingId, appName, audio } = report;
    const startedAt = instantOf(report.startedAt) ?? deps.now() - (audio?.durationSeconds ?? 0) * 1000;
    tellTrouble(report);
    queue.add({ meetingId, startedAt: Math.round(startedAt), appName, audio }, run, tagging.get(meetingId));
  }

  return {
    isFinishing: () => handoffs.size > 0 || queue.isSettling(),
    unsentAudio: queue.unsent,
    accountChanged: queue.accountChanged,
    networkRecovered: queue.networkRecovered,
    helperStarted(): void {
      deferred.clear();
      onDisk.clear();
    },
    helperExited: () => handoffs.clear(),

    meetingChanged(before: ActiveMeeting | null, after: ActiveMeeting | null, run: HelperRun): void {
      if (before && (!after || after.meetingId !== before.meetingId)) handoffs.add(before.meetingId);
      if (after?.meetingId !== undefined) noteOwner(after.meetingId, run);
    },

    reported(report: MeetingReport, run: HelperRun): void {
      onDisk.add(report.meetingId);
      // Only one that this run recorded: what it found on its disk may be anybody's, and was reported before.
      if (handoffs.has(report.meetingId) && !isDiscarded(report)) {
        noteOwner(report.meetingId, run);
        queue.forgetDeleted(onDisk);
      }
      arrived(report.meetingId);
      if (isDiscarded(report)) discard(report, run);
      else if (queue.has(report.meetingId)) queue.reportedAgain(report.meetingId, run);
      else enqueue(report, run);
    },

    deferred({ meetingId, reason }: { meetingId?: string; reason?: string }): void {
      arrived(meetingId);
      if (meetingId !== undefined) {
        onDisk.add(meetingId);
        deps.notesOutcome(meetingId, 'none');
      }
      log(`[meeting] ${meetingId} could not be finished (${reason ?? 'unknown'})`);
      if (!deferred.has(meetingId)) reportTrouble(troubleCode('meetingDeferred', reason));
      deferred.add(meetingId);
    },
  };
}

/** A recording that failed has no audio either, but its live text and the typed notes must not go with it. */
function isDiscarded({ audio, status = 'discarded' }: MeetingReport): boolean {
  return !audio && status === 'discarded';
}
