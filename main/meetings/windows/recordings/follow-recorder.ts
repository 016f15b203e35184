/*
 * Subscribes to the recorder's reports and passes each to the meeting it concerns. Levels and
 * events feed the meeting's sound notes, live samples go to the host, and events are also kept in
 * the manifest. These handlers act at once, outside the queue, so they look up the current meeting
 * each time. Announcing inputs and ending a failed meeting wait for their turn as jobs.
 */
import type { HelperParts } from '../helper-parts.ts';
import { recordedSeconds } from './captured-meeting.ts';
import { createMeetingSound } from './meeting-sound.ts';

/** Carries what the recorder reports into the meeting that is under way. */
export function followRecorder({ context, recorder, recordings, devices, panel }: HelperParts): void {
  const { emit, enqueue, redraw, complain, tellIfFull } = context;
  const sound = createMeetingSound({
    context,
    hearsOnlyItsApp: devices.hearsOnlyItsApp,
    showLevel: panel.level,
  });

  recorder.onLevel((source, peak) => {
    const meeting = recordings.active();
    // A paused meeting has no `since`, so its levels neither move the pill nor count as sound.
    if (meeting?.since !== undefined) sound.level(meeting, source, peak);
  });

  recorder.onPcm((source, t, bytes) => {
    const meetingId = recordings.active()?.manifest.meetingId;
    if (!meetingId || !recordings.isLive()) return;
    emit({ type: 'pcm', meetingId, source, t, data: Buffer.from(bytes).toString('base64') });
  });

  recorder.onEvent((kind, detail) => {
    const meeting = recordings.active();
    // Once a discard is being decided, the manifest must not be written again.
    if (!meeting || meeting.discarding) return;
    sound.event(meeting, kind, detail);
    meeting.manifest.events ??= [];
    // Counted in recorded time, without pauses, so that it matches a place in the audio.
    meeting.manifest.events.push({ atSeconds: recordedSeconds(meeting), kind, detail });
    recordings.checkpoint(meeting);
  });

  recorder.onMicrophone((deviceId) => {
    // The recorder may name its microphone before the start has finished, when there is no active
    // meeting yet.
    const meeting = recordings.activeOrStarting();
    if (meeting) meeting.microphoneInUse = deviceId;
    if (recordings.active()) redraw();
  });

  recorder.onDevicesChanged(() => void enqueue(devices.announceInputs));

  recorder.onFailure((message) => {
    complain(message, 'capture stopped');
    const meeting = recordings.activeOrStarting();
    if (!meeting) return;
    // Set before the job is queued, because `end` reads it to decide whether the call is offered
    // again. The job checks the meeting once more, as it may be over by then.
    meeting.hasNoRoom = tellIfFull(message);
    void enqueue(() => recordings.active() === meeting && recordings.end('the capture failed'));
  });
}
