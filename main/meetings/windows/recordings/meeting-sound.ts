/** What the person is told of a meeting's sound: the pill's level, and a note when a side isn't being heard. */
import { isDeepStrictEqual } from 'node:util';
import type { MeetingNote, PanelLevel } from '../../../live/panel/panel-messages.ts';
import type { HelperContext } from '../helper-context.ts';
import type { CaptureSource } from '../recorder/capture-messages.ts';
import { type CapturedMeeting, recordedSeconds } from './captured-meeting.ts';
import { createTrackMeter, isQuiet, pillLevel, type TrackMeter } from './track-meter.ts';

const OTHERS_QUIET_AFTER_S = 30;

interface MeetingSoundDeps {
  context: HelperContext;
  hearsOnlyItsApp: (meeting: CapturedMeeting) => boolean;
  showLevel: (level: PanelLevel) => void;
}

export function createMeetingSound({ context: { redraw }, hearsOnlyItsApp, showLevel }: MeetingSoundDeps) {
  // Belongs to the meeting in `of`; the first level of another one replaces both meters, so
  // nothing heard earlier carries over. `from` is the time of that first level.
  let meters: (Record<CaptureSource, TrackMeter> & { of: CapturedMeeting; from: number }) | undefined;

  // An unavailable source goes before mere silence, and two unavailable ones make a single note.
  function noteFor(meeting: CapturedMeeting): MeetingNote | undefined {
    const { microphoneProblem, systemProblem } = meeting;
    if (microphoneProblem) return { kind: 'sourceUnavailable', source: systemProblem ? 'both' : 'mic' };
    if (systemProblem) return { kind: 'sourceUnavailable', source: 'system' };
    const neverHeard = meters?.of === meeting && meters.system.sinceSound(meeting.now()) === undefined;
    // Recorded time, so pauses don't bring the note closer: at 29 s nothing is said, at 30 s
    // without any system sound the note appears.
    if (!neverHeard || recordedSeconds(meeting) < OTHERS_QUIET_AFTER_S) return undefined;
    // Hearing all sound is offered as a remedy only where one application is heard alone.
    return { kind: 'noSoundYet', ...(hearsOnlyItsApp(meeting) && { fix: 'useAllSound' }) };
  }

  function updateNote(meeting: CapturedMeeting): void {
    const note = noteFor(meeting);
    // `noteFor` builds a new object each time, so comparing identities would redraw the panel with
    // every level.
    if (isDeepStrictEqual(note, meeting.note)) return;
    meeting.note = note;
    redraw();
  }

  return {
    level(meeting: CapturedMeeting, source: CaptureSource, peak: number): void {
      const at = meeting.now();
      if (meters?.of !== meeting) {
        meters = { of: meeting, from: at, mic: createTrackMeter(), system: createTrackMeter() };
      }
      const { mic, system, from } = meters;
      meters[source].feed(peak, at);
      updateNote(meeting);
      showLevel({ level: pillLevel(mic.level, system.level), quiet: isQuiet(mic, system, at - from, at) });
    },

    // Flags set here outlive the event: a problem stays until its source is rebuilt. A system
    // rebuild with another detail than "restored" doesn't clear it, and other kinds are ignored.
    event(meeting: CapturedMeeting, kind: string, detail: string): void {
      if (kind === 'microphoneUnavailable') meeting.microphoneProblem = true;
      else if (kind === 'microphoneRebuilt') meeting.microphoneProblem = false;
      else if (kind === 'systemAudioUnavailable') meeting.systemProblem = true;
      else if (kind === 'systemAudioRebuilt' && detail === 'restored') meeting.systemProblem = false;
      else return;
      updateNote(meeting);
    },
  };
}
