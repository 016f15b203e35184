/**
 * Decides, from which programs use the microphone and the speakers, when to offer meeting notes, when the meeting's
 * call has ended and when a second call has begun. It owns no timer and shows nothing: the time is handed in, and
 * what follows is four effects. The order of the steps in `tick` decides the results.
 */
import { present } from '../../../base/values/stored-values.ts';
import type { MeetingAppSetting } from '../../meeting-app.ts';
import {
  type CallActivity,
  type CallEntry,
  createActivities,
  GRACE_MS,
  mergeEntries,
} from './call-activity.ts';
import type { CallApp } from './call-apps.ts';
import { type CallPrompt, createPromptSlot } from './call-prompt.ts';
import { createSuppressions } from './suppressions.ts';

const COUNTDOWN_MS = 5_000;
const ASK_TIMEOUT_MS = 15_000;
/** A call whose headset was pulled takes a while to find another microphone. */
const INPUT_ENDPOINT_RECOVERY_MS = 30_000;
const CONTINUE_WINDOW_MS = 300_000;

export interface DetectorDeps {
  setting: (id: string) => MeetingAppSetting;
  canOffer: () => boolean;
  effects: {
    prompt: (prompt: CallPrompt | undefined) => void;
    start: (app: CallApp, continuesMeetingId?: string) => void;
    end: () => void;
    otherCall: (app: CallApp | undefined) => void;
  };
}

export type CallDetector = ReturnType<typeof createDetector>;

interface MeetingUnderWay {
  app?: CallApp;
  since: number;
  /** Its call has stopped, and may still come back. */
  release?: { at: number; inputEndpoints?: string[]; recoveryUntil?: number };
  meetingId?: string;
}

export function createDetector({ setting, canOffer, effects }: DetectorDeps) {
  const activities = createActivities(setting);
  const suppressions = createSuppressions();
  const prompt = createPromptSlot(effects.prompt);
  let meeting: MeetingUnderWay | undefined;
  let otherCall: CallApp | undefined;
  /** The meeting that sleep ended, which the same call may go on with. */
  let sleptMeeting: { appId: string; meetingId: string; until?: number } | undefined;
  let asleep = false;
  let clock = 0;

  function tick(now: number, entries: readonly CallEntry[], captureEndpoints?: readonly string[]): void {
    clock = now;
    activities.expire(now);
    if (!asleep) suppressions.expire(now);
    const mayOffer = canOffer();
    if (!mayOffer) {
      prompt.hide();
      dismissOtherCall();
    }
    const scan = mergeEntries(entries);
    for (const activity of activities.stopAllBut(scan, now)) stopped(activity);
    if (!asleep) settleRelease(captureEndpoints);
    for (const entry of scan.values()) heard(entry);
    if (asleep) return;
    closeContinueWindow();
    const runOut = prompt.runOut(now);
    if (runOut?.mode === 'countdown') begin(runOut.app);
    else if (runOut) decline();
    if (!mayOffer) return;
    if (meeting) offerOtherCall(meeting);
    else if (!prompt.shown()) offerNextCall();
  }

  function stopped({ app: { id }, inputEndpoints }: CallActivity): void {
    suppressions.stopped(id, clock);
    if (prompt.shown()?.app.id === id) prompt.hide();
    if (otherCall?.id === id) dismissOtherCall();
    if (meeting?.app?.id === id) meeting.release ??= { at: clock, inputEndpoints };
  }

  function settleRelease(captureEndpoints: readonly string[] | undefined): void {
    const release = meeting?.release;
    if (!release) return;
    const { at, inputEndpoints = [] } = release;
    const grace = at + GRACE_MS;
    const microphoneIsGone =
      captureEndpoints !== undefined &&
      inputEndpoints.length > 0 &&
      !inputEndpoints.some((endpoint) => captureEndpoints.includes(endpoint));
    if (clock <= grace && microphoneIsGone) release.recoveryUntil ??= at + INPUT_ENDPOINT_RECOVERY_MS;
    if (clock < (release.recoveryUntil ?? grace)) return;
    ended();
    effects.end();
  }

  function heard(entry: CallEntry): void {
    const { id } = entry.app;
    const { activity, appeared, opened } = activities.hear(entry, clock);
    if (appeared) suppressions.returned(id, clock);
    if (asleep) return;
    if (meeting) {
      const isBack = entry.input || meeting.release?.recoveryUntil === undefined;
      if (meeting.app?.id === id && isBack) meeting.release = undefined;
      return;
    }
    const shown = prompt.shown();
    if (shown?.mode === 'ask' && shown.app.id !== id && opened && activity.setting === 'always')
      prompt.hide();
  }

  function closeContinueWindow(): void {
    if (!sleptMeeting) return;
    sleptMeeting.until ??= clock + CONTINUE_WINDOW_MS;
    if (clock <= sleptMeeting.until) return;
    sleptMeeting = undefined;
    prompt.dropContinuation();
  }

  function offerNextCall(): void {
    const calls = activities.calls().filter(({ app }) => !suppressions.has(app.id));
    const call = calls.find((each) => each.setting === 'always') ?? calls[0];
    if (!call) return;
    const { app } = call;
    const continuesMeetingId = sleptMeeting?.appId === app.id ? sleptMeeting.meetingId : undefined;
    const offer = (mode: CallPrompt['mode'], until?: number) =>
      prompt.show(present({ app, mode, until, continuesMeetingId }));
    if (call.setting !== 'always') offer('ask', clock + ASK_TIMEOUT_MS);
    else if (suppressions.needsConfirmation(app.id)) offer('confirm');
    else offer('countdown', clock + COUNTDOWN_MS);
  }

  function offerOtherCall({ app, since, release }: MeetingUnderWay): void {
    if (otherCall || (release && release.recoveryUntil === undefined)) return;
    const call = activities
      .calls()
      .filter((each) => each.app.id !== app?.id && !suppressions.has(each.app.id))
      .find((each) => !each.askedAbout && each.since > since);
    if (!call) return;
    call.askedAbout = true;
    otherCall = call.app;
    effects.otherCall(otherCall);
  }

  function dismissOtherCall(): void {
    if (!otherCall) return;
    otherCall = undefined;
    effects.otherCall(undefined);
  }

  function openMeeting(app: CallApp | undefined): void {
    prompt.hide();
    meeting = { app, since: clock };
    if (!app) return;
    if (!activities.isActive(app.id)) meeting.release = { at: clock };
    suppressions.lift(app.id);
  }

  function begin(app: CallApp, continuesMeetingId?: string): void {
    openMeeting(app);
    if (sleptMeeting?.appId === app.id) sleptMeeting = undefined;
    effects.start(app, continuesMeetingId);
  }

  function startedManually(app?: CallApp): void {
    sleptMeeting = undefined;
    openMeeting(app);
  }

  function decline(): void {
    const shown = prompt.shown();
    if (!shown) return;
    prompt.hide();
    suppressions.suppress(shown.app.id);
  }

  function ended(): void {
    if (!meeting) return;
    const { app, release } = meeting;
    meeting = undefined;
    dismissOtherCall();
    // Notes without a call may have been about any of those that are on.
    if (!app) for (const id of activities.activeIds()) suppressions.suppress(id);
    else suppressions.suppress(app.id, activities.isActive(app.id) ? undefined : (release?.at ?? clock));
  }

  function dropCalls(): void {
    meeting = undefined;
    dismissOtherCall();
    prompt.hide();
    activities.clear();
  }

  return {
    tick,
    holdPrompt: prompt.hold,
    decline,
    startedManually,
    dismissOtherCall,
    ended,

    accept(): void {
      const shown = prompt.shown();
      if (shown) begin(shown.app);
    },

    continueEarlier(): void {
      const shown = prompt.shown();
      if (shown?.continuesMeetingId) begin(shown.app, shown.continuesMeetingId);
    },

    /** Only a meeting that has a recording can be continued later. */
    captured(meetingId: string): void {
      if (meeting) meeting.meetingId = meetingId;
    },

    /** The recording did, and not the call: where that is still on, it is offered again. */
    brokeOff(): void {
      meeting = undefined;
      dismissOtherCall();
    },

    /** After a refused start. False when there is no such call any more, or a meeting is under way. */
    retry(app: CallApp, continuesMeetingId?: string): boolean {
      if (meeting || !activities.isActive(app.id)) return false;
      begin(app, continuesMeetingId);
      return true;
    },

    /** The call that a start by hand belongs to. */
    manualApp: (): CallApp | undefined => prompt.shown()?.app ?? activities.calls()[0]?.app,

    /** Separate notes: the call that was asked about takes the meeting's place. */
    takeOtherCall(): CallApp | undefined {
      const app = otherCall;
      if (!app) return undefined;
      ended();
      startedManually(app);
      return app;
    },

    slept(): void {
      asleep = true;
      if (meeting?.app && meeting.meetingId) {
        sleptMeeting = { appId: meeting.app.id, meetingId: meeting.meetingId };
      }
      suppressions.slept();
      dropCalls();
    },

    woke(now: number): void {
      asleep = false;
      if (sleptMeeting) sleptMeeting.until = undefined;
      suppressions.woke(now);
    },

    forget(): void {
      sleptMeeting = undefined;
      suppressions.clear();
      dropCalls();
    },
  };
}
