/** What follows from each thing that a person does in the floating panel. */
import type { HelperAction, MeetingAction } from '../../../live/panel/panel-messages.ts';
import type { HelperParts } from '../helper-parts.ts';

const MICROPHONE_PRIVACY_SETTINGS = 'ms-settings:privacy-microphone';

export function panelActions(
  { context, recordings, calls, ending, conditions }: HelperParts,
  openExternal: (url: string) => void,
): Record<HelperAction, () => unknown> {
  const { emit, enqueue, redraw, elapsed } = context;
  const { detector, otherCall } = calls;
  const { mistake } = recordings;

  function answerForGood(setting: 'always' | 'never', answer: () => void): void {
    const prompt = calls.prompt();
    if (!prompt) return;
    emit({ type: 'appSetting', bundleId: prompt.app.id, setting });
    answer();
  }

  function close(): void {
    if (mistake.subject()) void enqueue(recordings.keep);
    else if (recordings.refused()) recordings.forgetRefusal();
    else ending.closeForGood();
    redraw();
  }

  function retry(): void {
    const refused = recordings.refused();
    if (!refused || recordings.active()) return;
    if (!refused.app) void enqueue(() => recordings.start());
    else if (!detector.retry(refused.app, refused.continuesMeetingId)) {
      recordings.forgetRefusal();
      redraw();
    }
  }

  async function separateOtherCall(): Promise<void> {
    const app = recordings.active() && conditions.mayStart() && detector.takeOtherCall();
    if (!app) return;
    await recordings.end('the user separated another call');
    await recordings.start(app);
  }

  async function startNew(): Promise<void> {
    const meeting = recordings.active();
    if (!meeting || !conditions.mayStart()) return;
    await recordings.end('the user started a new one');
    await recordings.start(meeting.app);
  }

  return {
    accept: detector.accept,
    continueEarlier: detector.continueEarlier,
    decline: detector.decline,
    always: () => answerForGood('always', detector.accept),
    never: () => answerForGood('never', detector.decline),
    holdPrompt: () => detector.holdPrompt(true, elapsed()),
    releasePrompt: () => detector.holdPrompt(false, elapsed()),
    openTranscript: () => emit({ type: 'openNoriva', tab: 'transcript' }),
    openNotes: () => emit({ type: 'openNoriva', tab: 'notes' }),
    open() {
      emit({ type: 'openNoriva' });
      if (!recordings.active()) ending.remove();
    },
    close,
    closeEnding: ending.remove,
    holdEnding: ending.hold,
    releaseEnding: ending.release,
    retry,
    microphoneSettings() {
      openExternal(MICROPHONE_PRIVACY_SETTINGS);
      redraw();
    },
    settings: () => emit({ type: 'openSettings' }),
    end: () => enqueue(() => recordings.end('the user ended it')),
    startNew: () => enqueue(startNew),
    separateOtherCall: () => enqueue(separateOtherCall),
    dismissOtherCall: detector.dismissOtherCall,
    holdOtherCall: otherCall.hold,
    releaseOtherCall: otherCall.release,
    keep: () => enqueue(recordings.keep),
    holdMistake: mistake.hold,
    releaseMistake: mistake.release,
    pause: () => enqueue(recordings.pause),
    resume: () => enqueue(recordings.resume),
  };
}

export function takeMeetingAction(
  { context, recordings, devices }: HelperParts,
  action: MeetingAction,
): void {
  const active = recordings.active();
  const meeting = active?.manifest.meetingId === action.meetingId ? active : undefined;
  if (action.type === 'discard') {
    // The end that is under way must not hand it over first.
    if (meeting) meeting.unwanted = true;
    void context.enqueue(() => recordings.discard(action.meetingId));
    return;
  }
  // Sleep or a busy page can hold the last words up until their meeting has ended. Its notes still take them.
  if (action.type === 'notesEdit') {
    context.emit(action);
    return;
  }
  if (!meeting) return;
  if (action.type === 'microphone') devices.chooseMicrophone(meeting, action.microphone);
  else if (action.type === 'meetingAudio') devices.chooseMeetingAudio(meeting, action.meetingAudio);
  else context.emit(action);
}
