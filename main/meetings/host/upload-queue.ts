/**
 * The meetings that wait for the back end. One goes up only while the account that recorded it is signed in, and the
 * helper hears "done" only once it is there. Nothing of the queue is stored: the helper reports again what it has.
 */
import { WrongAccount } from '../../account/sign-in/sign-in-errors.ts';
import type { RecordFile } from '../../base/record-file.ts';
import type { Schedule, Scheduled } from '../../base/schedule.ts';
import { messageOf } from '../../base/values/message-of.ts';
import type { MeetingAudio, NotesOutcome } from '../helper/helper-protocol.ts';
import type { EndedMeeting, FinishedMeeting } from './finished-meeting.ts';
import type { HelperRun } from './helper-runs.ts';

/** Before the first, second, third and every later retry. */
export const RETRY_UPLOAD_MS = [10_000, 30_000, 120_000, 600_000] as const;
export const MAX_UPLOAD_RETRIES = 6;

/**
 * Stands for the owner of a meeting that is up. The helper may not hear of it, or may not be able to delete the recording
 * at once: its next run reports the meeting again, which would otherwise be nobody's and stay on the disk for ever.
 */
const ALREADY_UP = 'uploaded';

export interface UploadQueueDeps {
  /** The signed-in account. */
  account: () => Promise<string | undefined>;
  /** Meeting to the account that recorded it. */
  owners: RecordFile<string>;
  /**
   * Fails with `WrongAccount` while another than the owner is signed in. Answers "deleted" where the person has deleted the
   * meeting elsewhere meanwhile.
   */
  upload: (meeting: FinishedMeeting, owner: string) => Promise<unknown>;
  /** The same for a meeting whose recording failed: all there is to tell is that it is over. */
  endWithoutAudio: (meeting: EndedMeeting, owner: string) => Promise<void>;
  notesOutcome: (meetingId: string, outcome: NotesOutcome) => void;
  changed: () => void;
  log: (line: string) => void;
  schedule: Schedule;
}

interface PendingMeeting {
  meeting: EndedMeeting & { audio: MeetingAudio | null };
  reporter: HelperRun;
  /** A new one is about to be tried, or to be held. */
  state: 'new' | 'held' | 'uploading' | 'uploaded' | 'retrying' | 'gaveUp';
  failures: number;
  retry?: Scheduled;
  recoveredWhileUploading?: boolean;
}

export function createUploadQueue(deps: UploadQueueDeps) {
  const { owners, changed, log } = deps;
  const queue = new Map<string, PendingMeeting>();
  const account = () => deps.account().catch(() => undefined);
  const isQueued = (entry: PendingMeeting) => queue.get(entry.meeting.meetingId) === entry;
  const inState = (...states: PendingMeeting['state'][]) =>
    [...queue.values()].filter(({ state }) => states.includes(state));

  async function release(entry: PendingMeeting): Promise<void> {
    const signedIn = await account();
    if (!isQueued(entry) || entry.state === 'uploading' || entry.state === 'uploaded') return;
    let owner: string | undefined;
    try {
      owner = owners.get(entry.meeting.meetingId);
    } catch (failure) {
      return failed(entry, failure);
    }
    if (owner === ALREADY_UP || (!owner && !entry.meeting.audio)) return uploaded(entry);
    if (!owner || owner !== signedIn) return putAside(entry, 'held');
    if (entry.state === 'gaveUp') entry.failures = 0;
    await attempt(entry, owner);
  }

  async function attempt(entry: PendingMeeting, owner: string): Promise<void> {
    const { audio, ...meeting } = entry.meeting;
    entry.retry?.cancel();
    entry.state = 'uploading';
    entry.recoveredWhileUploading = false;
    changed();
    let outcome: unknown;
    try {
      outcome = await (audio
        ? deps.upload({ ...meeting, audio }, owner)
        : deps.endWithoutAudio(meeting, owner));
    } catch (failure) {
      const isOwnerGone = (await account()) !== owner || failure instanceof WrongAccount;
      if (!isQueued(entry)) return;
      return isOwnerGone ? putAside(entry, 'held') : failed(entry, failure);
    }
    if (isQueued(entry)) uploaded(entry, Boolean(audio) && outcome !== 'deleted');
  }

  function failed(entry: PendingMeeting, failure: unknown): void {
    const { meetingId } = entry.meeting;
    log(`[meeting] upload of ${meetingId} failed: ${messageOf(failure)}`);
    if (entry.failures >= MAX_UPLOAD_RETRIES && !entry.recoveredWhileUploading) {
      log(`[meeting] giving up on ${meetingId}; its files stay, and the next start tries again`);
      putAside(entry, 'gaveUp');
      return;
    }
    const wait = RETRY_UPLOAD_MS[entry.failures] ?? RETRY_UPLOAD_MS[3];
    entry.state = 'retrying';
    entry.failures = Math.min(entry.failures + 1, MAX_UPLOAD_RETRIES);
    if (entry.recoveredWhileUploading) void release(entry);
    else entry.retry = deps.schedule(() => release(entry), wait);
    changed();
  }

  function putAside(entry: PendingMeeting, state: 'held' | 'gaveUp'): void {
    entry.retry?.cancel();
    entry.state = state;
    deps.notesOutcome(entry.meeting.meetingId, 'none');
    changed();
  }

  function uploaded(entry: PendingMeeting, hasNotes = Boolean(entry.meeting.audio)): void {
    entry.state = 'uploaded';
    if (!hasNotes) deps.notesOutcome(entry.meeting.meetingId, 'none');
    acknowledge(entry);
    changed();
  }

  function acknowledge({ meeting: { meetingId }, reporter }: PendingMeeting): void {
    if (owners.get(meetingId) !== ALREADY_UP) keepingOwners(log, () => owners.set(meetingId, ALREADY_UP));
    if (!reporter.isListening()) return;
    queue.delete(meetingId);
    reporter.send({ type: 'done', meetingId });
  }

  return {
    has: (meetingId: string) => queue.has(meetingId),
    isSettling: () => inState('new', 'uploading', 'retrying').length > 0,
    unsent: () => inState('uploading', 'retrying').filter(({ meeting }) => meeting.audio).length,

    /** Its first try waits until its owner is known. */
    add(meeting: PendingMeeting['meeting'], reporter: HelperRun, tagged = Promise.resolve()): void {
      const entry: PendingMeeting = { meeting, reporter, state: 'new', failures: 0 };
      queue.set(meeting.meetingId, entry);
      void tagged.then(() => release(entry));
    },

    reportedAgain(meetingId: string, reporter: HelperRun): void {
      const entry = queue.get(meetingId);
      if (!entry || entry.reporter === reporter) return;
      entry.reporter = reporter;
      if (entry.state === 'uploaded') acknowledge(entry);
      else if (entry.state === 'held' || entry.state === 'gaveUp') void release(entry);
    },

    /** Of those that are up and no longer `onDisk`, there is nothing left to know. */
    forgetDeleted(onDisk: ReadonlySet<string>): void {
      keepingOwners(log, () => {
        const known = Object.entries(owners.all());
        const gone = known.filter(([id, owner]) => owner === ALREADY_UP && !onDisk.has(id));
        if (gone.length > 0) owners.update(Object.fromEntries(gone.map(([id]) => [id, undefined])));
      });
    },

    remove(meetingId: string): void {
      queue.get(meetingId)?.retry?.cancel();
      queue.delete(meetingId);
    },

    accountChanged(): void {
      for (const entry of inState('held', 'retrying')) void release(entry);
    },

    networkRecovered(): void {
      for (const entry of inState('uploading')) entry.recoveredWhileUploading = true;
      for (const entry of inState('retrying', 'gaveUp')) void release(entry);
    },
  };
}

/** Writes the owners down. On a full disk they are still right in memory, and the upload is what makes room. */
export function keepingOwners(log: (line: string) => void, write: () => void): void {
  try {
    write();
  } catch {
    log('[meeting] the owners of meetings could not be saved');
  }
}
