/**
 * The life of a recorded meeting, from its folder to its report. Except for `suspend`, `checkpoint` and what only
 * reads, everything here runs as a job of the helper's queue.
 */
import { repeat } from '../../../base/repeat.ts';
import { type Scheduled, steadyClock } from '../../../base/schedule.ts';
import { present } from '../../../base/values/stored-values.ts';
import type { MeetingPanel, StartProblem } from '../../../live/panel/panel-messages.ts';
import type { DeviceChoice } from '../../meeting-devices.ts';
import type { CallApp } from '../calls/call-apps.ts';
import type { CallDetector } from '../calls/call-detector.ts';
import { createTimedQuestion } from '../cards/timed-question.ts';
import type { MeetingFolders, MeetingManifest } from '../folders/meeting-folders.ts';
import type { HelperContext } from '../helper-context.ts';
import { CaptureStartError } from '../recorder/capture-start-error.ts';
import type { MeetingRecorder } from '../recorder/meeting-recorder.ts';
import type { StartConditions } from '../start-conditions.ts';
import { type CapturedMeeting, recordedSeconds, statusOf, stopClock } from './captured-meeting.ts';
import { ENDINGS, type Ending, isOfferedAgain, looksLikeMistake } from './endings.ts';
import type { MeetingReports } from './meeting-reports.ts';

/**
 * How far the length in the manifest may lag behind if the program dies.
 */
const CHECKPOINT_MS = 10_000;
/**
 * A smaller shift of the computer's clock isn't worth a redraw.
 */
const NOTICED_MS = 1_000;
const MISTAKE_SHOWN_MS = 15_000;
const MISTAKE_RESUMES_MS = 5_000;

export interface RecordingsDeps {
  context: HelperContext;
  recorder: MeetingRecorder;
  folders: MeetingFolders;
  reports: MeetingReports;
  conditions: StartConditions;
  detector: Pick<CallDetector, 'manualApp' | 'startedManually' | 'captured' | 'ended' | 'brokeOff'>;
  panel: Pick<MeetingPanel, 'flushNotes' | 'forget'>;
  choice: () => DeviceChoice;
  newId: () => string;
  history: (line: string) => unknown;
  started: () => void;
}

/** A start that failed, kept so that the person can try the same again. */
interface RefusedStart {
  problem: StartProblem;
  app?: CallApp;
  continuesMeetingId?: string;
}

export type Recordings = ReturnType<typeof createRecordings>;

export function createRecordings(deps: RecordingsDeps) {
  const { context, recorder, folders, reports, conditions, detector, panel, history } = deps;
  const { emit, enqueue, redraw, log, complain, tellIfFull, schedule } = context;
  // A meeting is first `starting`, then `active`, and never both, so code that must reach it early
  // asks for either.
  let active: CapturedMeeting | undefined;
  let starting: CapturedMeeting | undefined;
  let checkpoints: Scheduled | undefined;
  let latestId: string | undefined;
  let refused: RefusedStart | undefined;
  // Outlives the meetings: each new recording starts with the last setting.
  let live = false;

  const mistake = createTimedQuestion<MeetingManifest>(
    context,
    { shownMs: MISTAKE_SHOWN_MS, resumesMs: MISTAKE_RESUMES_MS },
    (asked) => {
      // The question may have been answered, or another asked, before this job gets its turn.
      void enqueue(() => mistake.subject() === asked && keep());
    },
  );

  /** Begins a recording. Without a call it is a start by hand, which belongs to whichever call is on. */
  async function start(call?: CallApp, continuesMeetingId?: string): Promise<void> {
    // Taken before the first wait, so that it covers everything that follows. Both conditions are
    // asked again once the folder is written.
    const { stillAllowed, stayedAwake } = conditions.ticket();
    if (active || !stayedAwake() || !stillAllowed()) return;
    // A new start answers an open question about the last meeting, which is thereby reported.
    keep();
    const meeting = newMeeting(call ?? detector.manualApp(), continuesMeetingId);
    const { app, manifest, microphone, onlyApp } = meeting;
    const { meetingId } = manifest;
    try {
      await folders.create(meetingId);
      await folders.writeManifest(manifest);
      if (!stayedAwake() || !stillAllowed()) return await abandon(meetingId);
      // From here on `suspend` finds the meeting and marks it itself, which is why `stayedAwake`
      // isn't asked again after the recorder has started.
      starting = meeting;
      meeting.since = meeting.now();
      if (!call) detector.startedManually(app);
      detector.captured(meetingId);
      await recorder.start(present({ file: folders.recordingFile(meetingId), microphone, live, onlyApp }));
    } catch (failure) {
      // A folder that can't be removed is only complained about, so that the refusal is still
      // noted and the first failure is the one thrown.
      await abandon(meetingId).catch(complain);
      const problem = failure instanceof CaptureStartError ? failure.problem : 'unforeseen';
      // A full disk has been told to the person already, so it leaves no refused start to offer
      // again.
      if (!tellIfFull(failure)) refused = { problem, app, continuesMeetingId };
      redraw();
      throw failure;
    }
    // Permission may have been withdrawn while the recorder was starting. The recorder is stopped
    // first, since its file lies in the folder that is removed.
    if (!stillAllowed()) {
      await recorder.stop().catch(() => undefined);
      return abandon(meetingId);
    }
    activate(meeting);
    log(`meeting started: ${app?.id ?? 'manual'}`);
    history(`meeting started: ${call ? 'detected' : 'by hand'}, ${app?.id ?? 'no call'}`);
    announce();
  }

  function newMeeting(app: CallApp | undefined, continuesMeetingId: string | undefined): CapturedMeeting {
    const { microphone, meetingAudio } = deps.choice();
    // One clock per meeting, from which the start, the recorded seconds and the end are all taken.
    const now = steadyClock(context.now, context.elapsed);
    const manifest = present<MeetingManifest>({
      schemaVersion: 1,
      meetingId: deps.newId(),
      appName: app?.name ?? null,
      continuesMeetingId,
      startedAt: new Date(now()).toISOString(),
      status: 'capturing',
      recordedSeconds: 0,
    });
    // Without a call there is no path, so all sound is recorded even if "app" was chosen.
    const onlyApp = meetingAudio === 'app' ? app?.path : undefined;
    return {
      manifest,
      now,
      setBy: 0,
      app,
      onlyApp,
      microphone,
      microphoneInUse: null,
      picks: 0,
      secondsBefore: 0,
    };
  }

  // Undoes a start that came to nothing: the detector is told that the meeting is over, and the
  // folder goes, so that no later run finds and reports it.
  function abandon(meetingId: string): Promise<void> {
    starting = undefined;
    detector.ended();
    return folders.remove(meetingId);
  }

  function activate(meeting: CapturedMeeting): void {
    // What was told to the recorder while it started may have come before there was a recording to hear it.
    if (meeting.suspendedAt !== undefined) recorder.pause();
    recorder.setLive(live);
    starting = undefined;
    active = meeting;
    latestId = meeting.manifest.meetingId;
    refused = undefined;
    // Runs until `deactivate` cancels it.
    checkpoints = repeat(schedule, () => checkpoint(meeting), CHECKPOINT_MS);
    deps.started();
  }

  // Saves the length so far, so that a crash leaves a usable one, and notices when the computer's
  // clock has been set.
  function checkpoint(meeting: CapturedMeeting): void {
    if (meeting.discarding) return;
    meeting.manifest.recordedSeconds = recordedSeconds(meeting);
    // A failed write is passed over because the next checkpoint writes the whole manifest again.
    folders.writeManifest(meeting.manifest).catch(() => undefined);
    // If the computer's clock is put forward an hour, this becomes about 3,600,000 against 0 and
    // the panel is redrawn. The next checkpoint finds the same difference and leaves the panel
    // alone.
    const setBy = context.now() - meeting.now();
    if (Math.abs(setBy - meeting.setBy) < NOTICED_MS) return;
    // The panel counts on by the computer's clock.
    meeting.setBy = setBy;
    redraw();
  }

  function deactivate(): void {
    active = undefined;
    // The meeting's clock isn't stopped here, so a further checkpoint would go on raising the
    // length in a manifest that is being finished.
    checkpoints?.cancel();
    announce();
  }

  function announce(): void {
    redraw();
    emit({ type: 'status', active: active ? statusOf(active) : null });
  }

  // The order matters: notes are flushed while the meeting is still active, then it is taken off
  // the panel, and only then is the recorder stopped. The manifest gets its final status after
  // that, because the status depends on whether the stop succeeded.
  async function end(why: Ending): Promise<void> {
    const meeting = active;
    if (!meeting) return;
    const { manifest } = meeting;
    const { outcome, continuing, ask } = ENDINGS[why];
    await panel.flushNotes().catch((failure) => complain(failure, 'final panel notes could not be flushed'));
    // Checked after the flush, during which the person may have discarded the meeting. If the
    // discard can't be recorded, the meeting ends in the ordinary way and its audio is kept.
    if (meeting.unwanted && (await discardActive(meeting, continuing))) return;
    // Only a failed capture breaks off: after 75 recorded seconds the call is noticed anew, after
    // 40 it counts as ended. With a full disk it always counts as ended.
    if (!meeting.hasNoRoom && isOfferedAgain(ENDINGS[why], recordedSeconds(meeting))) detector.brokeOff();
    else if (!continuing) detector.ended();
    deactivate();
    // Before the stop, which waits a long time for a page that hangs.
    manifest.recordedSeconds = recordedSeconds(meeting);
    // A meeting cut off by sleep ended when the computer went to sleep, not when this job ran
    // after waking.
    manifest.endedAt = new Date(meeting.suspendedAt ?? meeting.now()).toISOString();
    // The copy gives an object even if the recorder answers nothing, so an empty answer isn't
    // taken for a failed stop.
    const written = await recorder.stop().then((heard) => ({ ...heard }), complain);
    manifest.status = written ? outcome : 'incomplete';
    await folders
      .writeManifest(manifest)
      .catch((failure) => complain(failure, 'the manifest could not be saved'));
    log('meeting ended');
    history(`meeting ended: ${why}, ${Math.round(manifest.recordedSeconds)} s`);
    // A recording of 45 s is asked about, and so is one of 300 s with 3 s of speech; 300 s with 40
    // s of speech is reported directly. Where the speech wasn't measured, nothing is asked.
    if (ask && written && looksLikeMistake(manifest.recordedSeconds, written.speechSeconds))
      mistake.ask(manifest);
    else reports.queue(manifest);
  }

  /** The answer to "Started by mistake?" that everything gives but a discard. */
  function keep(): void {
    const manifest = mistake.subject();
    if (!manifest) return;
    // Cleared before the report is queued, so a second call finds no subject and the meeting is
    // reported once.
    mistake.ask(undefined);
    reports.queue(manifest);
  }

  // Takes the running meeting or the one being asked about; any other id is ignored.
  async function discard(meetingId: string): Promise<void> {
    const asked = mistake.subject();
    if (active?.manifest.meetingId === meetingId) await discardActive(active);
    else if (asked?.meetingId === meetingId && (await reports.decideDiscard(asked))) {
      // Only after the discard is on record. Until then the question stands, so a failure leaves
      // the meeting to be kept or discarded later.
      mistake.ask(undefined);
      reports.reportDiscarded(asked);
    }
  }

  /** Answers whether it is discarded. */
  async function discardActive(meeting: CapturedMeeting, continuing?: true): Promise<boolean> {
    // Raised before the wait, so that no checkpoint or event writes over a manifest that may be
    // marked as discarded. If the decision fails, the next line lowers it and checkpoints go on.
    meeting.discarding = true;
    meeting.discarding = await reports.decideDiscard(meeting.manifest);
    meeting.unwanted = meeting.discarding;
    if (!meeting.discarding) return false;
    if (!continuing) detector.ended();
    deactivate();
    panel.forget();
    // A failed stop changes nothing about the discard, which is reported all the same.
    await recorder.stop().catch(complain);
    history(`meeting ended: discarded, ${Math.round(recordedSeconds(meeting))} s`);
    reports.reportDiscarded(meeting.manifest);
    return true;
  }

  return {
    start,
    end,
    keep,
    discard,
    checkpoint,
    announce,
    mistake,
    active: () => active,
    activeOrStarting: () => active ?? starting,
    isLive: () => live,
    refused: () => refused,
    /** No other has been recorded in this run since. */
    isLatest: (meetingId: string) => (latestId ?? meetingId) === meetingId,

    forgetRefusal(): void {
      refused = undefined;
    },

    setLive(enabled: boolean): void {
      live = enabled;
      // Passed on at once, and again by `activate`, as a recorder that is still starting may miss
      // it.
      recorder.setLive(enabled);
    },

    pause(): void {
      // Covers both no meeting and one that is paused already.
      if (active?.since === undefined) return;
      stopClock(active);
      recorder.pause();
      announce();
    },

    resume(): void {
      if (!active || active.since !== undefined || active.suspendedAt !== undefined) return;
      // Only `since` is set anew; the seconds before the pause are kept. After 90 s, a pause of
      // five minutes and 10 s more, the length is 100 s.
      active.since = active.now();
      recorder.resume();
      announce();
    },

    /** At once, since the job that ends the meeting may not get its turn before the computer has woken again. */
    suspend(): void {
      // Also a meeting that is still starting, which `activate` then pauses.
      const meeting = active ?? starting;
      if (!meeting || meeting.suspendedAt !== undefined) return;
      if (meeting.since !== undefined) recorder.pause();
      // Does no harm to a paused meeting, whose length stays as it is.
      stopClock(meeting);
      // Bars `resume`, and gives `end` the time at which the meeting was over.
      meeting.suspendedAt = meeting.now();
    },
  };
}
