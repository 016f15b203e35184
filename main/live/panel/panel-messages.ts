/**
 * What the Windows meeting helper and its floating panel say to each other: the state that the panel draws, and what
 * a person does in it. The panel's pages read the same records, so nothing here knows Node or a window.
 */
import type { DeviceFile } from '../../files/send-file.ts';
import type { DeviceChoice } from '../../meetings/meeting-devices.ts';
import type { CaptureProblem } from '../../meetings/windows/recorder/capture-messages.ts';
import type { LiveAskAnswer } from '../ask/ask-answer.ts';
import type { LivePanelUpdate } from '../live-meeting.ts';

/** Something about the meeting's sound that the person should know. */
export type MeetingNote =
  | { kind: 'sourceUnavailable'; source: 'mic' | 'system' | 'both' }
  | { kind: 'noSoundYet'; fix?: 'useAllSound' };

export interface PanelDevices {
  inputs: { uid: string; name: string }[];
  /** The input that records; null shows as Automatic. */
  microphone: string | null;
  /** The name of the system's default input. */
  automatic?: string;
  meetingAudio: DeviceChoice['meetingAudio'];
  /** The sound of the meeting's application can be taken alone. */
  appAudio: boolean;
}

export interface PanelMeeting {
  kind: 'meeting';
  meetingId: string;
  /** Null for a meeting that was started by hand, without a call. */
  app: string | null;
  /** What was recorded by the time `at`. */
  seconds: number;
  at: number;
  paused: boolean;
  /** A second call, which is in these notes unless only the meeting's application is heard. */
  otherCall?: { app: string; included: boolean };
  devices: PanelDevices;
  note?: MeetingNote;
}

export interface PanelPrompt {
  kind: 'prompt';
  app: string;
  mode: 'ask' | 'confirm' | 'countdown';
  /** When a question or a countdown runs out; a confirmation waits. */
  until?: number;
  /** The meeting that sleep ended, which this call may go on with. */
  continuesMeetingId?: string;
}

export interface PanelEnding {
  kind: 'ending';
  meetingId: string;
  /** The notes have landed. */
  ready: boolean;
  capsuleOff?: true;
  /** Added by the panel, when the ending follows the meeting that it showed. */
  meeting?: { app: string | null; seconds: number };
}

/** Why notes didn't start. */
export type StartProblem = CaptureProblem | 'unforeseen';

export type PanelState =
  | { kind: 'hidden' }
  | PanelMeeting
  | PanelPrompt
  | { kind: 'mistake'; meetingId: string }
  | { kind: 'problem'; problem: StartProblem }
  | PanelEnding;

export const ACTIONS = [
  'continueEarlier',
  'accept',
  'decline',
  'open',
  'openTranscript',
  'openNotes',
  'end',
  'pause',
  'resume',
  'expand',
  'fold',
  'close',
  'closeEnding',
  'always',
  'never',
  'settings',
  'microphoneSettings',
  'retry',
  'focusNotes',
  'blurNotes',
  'startNew',
  'separateOtherCall',
  'dismissOtherCall',
  'holdOtherCall',
  'releaseOtherCall',
  'keep',
  'holdPrompt',
  'releasePrompt',
  'holdMistake',
  'releaseMistake',
  'holdEnding',
  'releaseEnding',
  'askWide',
  'askNarrow',
] as const;
export type PanelAction = (typeof ACTIONS)[number];

/** What the panel's window deals with by itself. */
export const OWN = ['expand', 'fold', 'focusNotes', 'blurNotes', 'askWide', 'askNarrow'] as const;
export type OwnAction = (typeof OWN)[number];
export type HelperAction = Exclude<PanelAction, OwnAction>;

export function isOwn(action: PanelAction): action is OwnAction {
  return OWN.some((own) => own === action);
}

export type MeetingAction = { meetingId: string } & (
  | { type: 'microphone'; microphone: string | null }
  | { type: 'meetingAudio'; meetingAudio: DeviceChoice['meetingAudio'] }
  | { type: 'discard' }
  | { type: 'addToNotes'; lineId: string }
  | { type: 'notesEdit'; baseRev: number; text: string }
  | { type: 'useAfterMeeting'; always: boolean }
  | { type: 'ask'; requestId: string; question: string; files: DeviceFile[] }
  | { type: 'askAddToNotes'; requestId: string }
  | { type: 'useLiveText' }
  | { type: 'dismissLanguageHint' }
  | { type: 'askOpen' }
);

export type PanelEdge = 'left' | 'right' | 'bottom';

export interface Rectangle {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface PanelLevel {
  /** From 0 to 1. */
  level: number;
  /** Neither side has been heard for a minute. */
  quiet: boolean;
}

export interface PanelNotes {
  meetingId: string;
  rev: number;
  text: string;
}

export interface MeetingPanel {
  /** The call's window is in physical pixels; the application's path comes with a prompt, for its icon. */
  show: (state: PanelState, callWindow?: Rectangle, appPath?: string) => void;
  /** The main window shows this meeting's live page. */
  pageInFront: (front: boolean) => void;
  placePill: (edge: PanelEdge, along: number, display?: Rectangle) => void;
  live: (update: LivePanelUpdate) => void;
  level: (level: PanelLevel) => void;
  notes: (notes: PanelNotes) => void;
  ask: (answer: LiveAskAnswer) => void;
  askAdded: (meetingId: string, requestId: string, ok: boolean) => void;
  /** Drops what is kept of a meeting that was discarded. */
  forget: () => void;
  /** Ends when the page has sent the notes that were still being typed. */
  flushNotes: () => Promise<void>;
  onAction: (listener: (action: HelperAction) => void) => void;
  onMeeting: (listener: (action: MeetingAction) => void) => void;
  close: () => void;
}

/** What the small window beside the pill says. */
export interface PanelTooltip {
  title: string;
  line?: string;
  /** The line is still being spoken. */
  inProgress?: boolean;
  reconnecting?: boolean;
}

/** Characters of the notes and of a question that the core takes from the panel. */
export const MAX_NOTES = 200_000;
export const MAX_QUESTION = 4_000;

export type SourceWarning = Extract<MeetingNote, { kind: 'sourceUnavailable' }>;

/** Sound is being lost right now. During a pause none is. */
export function activeSourceWarning({ paused, note }: PanelMeeting): SourceWarning | undefined {
  return !paused && note?.kind === 'sourceUnavailable' ? note : undefined;
}

export function runningSeconds({ seconds, at, paused }: PanelMeeting, now: number): number {
  return paused ? seconds : seconds + (now - at) / 1000;
}
