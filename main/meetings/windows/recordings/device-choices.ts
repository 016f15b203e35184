/** What meetings are recorded with: the inputs there are, the choice for the next meeting, and changes during one. */
import { present } from '../../../base/values/stored-values.ts';
import type { PanelDevices } from '../../../live/panel/panel-messages.ts';
import type { DeviceChoice, MeetingInput } from '../../meeting-devices.ts';
import type { HelperContext } from '../helper-context.ts';
import type { MeetingRecorder } from '../recorder/meeting-recorder.ts';
import type { CapturedMeeting } from './captured-meeting.ts';

interface DeviceChoicesDeps {
  context: HelperContext;
  recorder: MeetingRecorder;
  /** The sound of one application can be captured alone. */
  appAudio: boolean;
  /**
   * Asked again after waiting, because the meeting may have ended meanwhile.
   */
  active: () => CapturedMeeting | undefined;
}

export type DeviceChoices = ReturnType<typeof createDeviceChoices>;

export function createDeviceChoices({ context, recorder, appAudio, active }: DeviceChoicesDeps) {
  const { emit, enqueue, redraw } = context;
  let choice: DeviceChoice = { microphone: null, meetingAudio: 'all' };
  let inputs: MeetingInput[] = [];

  // Where one application can't be captured alone, a path in `onlyApp` counts for nothing and the
  // meeting is treated as hearing all sound.
  const heardAlone = (meeting: CapturedMeeting) => (appAudio ? meeting.onlyApp : undefined);

  // Merges the change and emits the whole choice, not only what changed. `setForNextMeeting`
  // replaces the choice without emitting it.
  function choose(change: Partial<DeviceChoice>): void {
    choice = { ...choice, ...change };
    emit({ type: 'devices', ...choice });
    redraw();
  }

  async function switchMeetingAudio(meeting: CapturedMeeting, wanted: string | undefined): Promise<void> {
    const inForce = heardAlone(meeting);
    // Choosing the same again is how a person asks for sound that has stopped.
    if (wanted === inForce && !meeting.systemProblem) return;
    // What is heard may differ from what was wanted, since the recorder can fall back to all
    // sound. A failure counts as no change, which leaves `onlyApp` as it was.
    const heard = await recorder.setMeetingAudio(wanted).catch(() => inForce);
    if (active() !== meeting || heard === inForce) return;
    meeting.onlyApp = heard;
    redraw();
  }

  return {
    choice: () => choice,
    hearsOnlyItsApp: (meeting: CapturedMeeting) => heardAlone(meeting) !== undefined,

    setForNextMeeting({ microphone, meetingAudio }: DeviceChoice): void {
      choice = { microphone, meetingAudio };
    },

    async announceInputs(): Promise<void> {
      // A list that can't be read is announced as empty, so no stale inputs stay on show.
      inputs = await recorder.inputs().catch(() => []);
      redraw();
      emit({ type: 'inputs', inputs });
    },

    ofPanel: (meeting: CapturedMeeting): PanelDevices =>
      present({
        inputs: inputs.map(({ uid, name }) => ({ uid, name })),
        microphone: inputs.some(({ uid }) => uid === meeting.microphoneInUse)
          ? meeting.microphoneInUse
          : null,
        automatic: inputs.find(({ isDefault }) => isDefault)?.name,
        appAudio: appAudio && meeting.app !== undefined,
        meetingAudio: heardAlone(meeting) ? 'app' : 'all',
      }),

    chooseMicrophone(meeting: CapturedMeeting, microphone: string | null): void {
      // Both have to match. If "A" was chosen but the recorder uses "B", choosing "A" again is
      // passed on; it is skipped only when "A" is also in use and has no problem.
      const isInUse = microphone === meeting.microphone && microphone === meeting.microphoneInUse;
      if (!isInUse || meeting.microphoneProblem) recorder.setMicrophone(microphone);
      meeting.microphone = microphone;
      choose({ microphone });
    },

    chooseMeetingAudio(meeting: CapturedMeeting, meetingAudio: DeviceChoice['meetingAudio']): void {
      // Undefined means all sound, also for a meeting without an application.
      const wanted = meetingAudio === 'app' && appAudio ? meeting.app?.path : undefined;
      // Three quick choices take the numbers 1, 2 and 3. By the time their jobs run, `picks` is 3,
      // so only the third switches and the recorder isn't restarted for the others.
      const pick = ++meeting.picks;
      choose({ meetingAudio });
      void enqueue(
        () => pick === meeting.picks && active() === meeting && switchMeetingAudio(meeting, wanted),
      );
    },
  };
}
