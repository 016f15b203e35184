/**
 * What the core and the meeting helper say to each other. The helper notices calls, records them, draws the pill and
 * the panel, and does what dictation needs of the system. On macOS it is a program of its own and every record below
 * is one line of JSON; on Windows it runs inside the core and the same records pass as values, bytes as base64 too.
 *
 * A meeting stays on the helper's disk until the core answers its report with "done": every new run of the helper
 * reports again what is still there.
 */
import type { DictationCommand } from '../../dictation/helper-events.ts';
import type { DictationMessage } from '../../dictation/windows/dictation-messages.ts';
import type { DeviceFile } from '../../files/send-file.ts';
import type { LiveAskAnswer } from '../../live/ask/ask-answer.ts';
import type { LivePanelUpdate } from '../../live/live-meeting.ts';
import type { ActiveMeeting } from '../active-meeting.ts';
import type { MeetingAppRow, MeetingAppSetting } from '../meeting-app.ts';
import type { DeviceChoice, MeetingInput } from '../meeting-devices.ts';

/** One run of the helper, from its start to its exit. */
export interface HelperProcess {
  send: (command: HelperCommand) => void;
  /** The messages come as they were written: nothing of them is checked yet. */
  onMessage: (listener: (message: unknown) => void) => void;
  /** Once. Without a code when it could not start, or was ended by a signal. */
  onExit: (listener: (code?: number) => void) => void;
  kill: () => void;
  /** Ends the recording under way and saves it, while the run goes on. */
  finishCapture?: () => unknown;
  /** Leaves the recordings that are being finished to the next start. */
  cancelFinalization?: () => unknown;
}

export type SpawnHelper = () => HelperProcess;

export type NotesOutcome = 'ready' | 'none';
export type AudioSource = 'mic' | 'system';
export type LiveTab = 'transcript' | 'notes';
export type PillEdge = 'bottom' | 'left' | 'right';

/** In screen coordinates. */
export interface DisplayBounds {
  x: number;
  y: number;
  width: number;
  height: number;
}

export type HelperCommand = MeetingCommand | DictationCommand;

export type MeetingCommand =
  /** Off, the helper still serves dictation; turning it off ends the meeting under way. */
  | { type: 'meetings'; enabled: boolean }
  /** Whether the capsule after a meeting is shown. */
  | { type: 'endingNotice'; enabled: boolean }
  | { type: 'appSettings'; apps: Readonly<Record<string, MeetingAppSetting>> }
  | ({ type: 'devices' } & DeviceChoice)
  | { type: 'words'; strings: Readonly<Record<string, string>> }
  | { type: 'appearance'; dark: boolean }
  /** While on, the meeting's sound is streamed as "pcm". */
  | { type: 'live'; enabled: boolean }
  | { type: 'pageInFront'; front: boolean }
  /** `along` is a fraction of the edge. */
  | { type: 'pillPlace'; edge: PillEdge; along: number; display?: DisplayBounds }
  | { type: 'startManually' }
  /** The call that waited for the microphone to be explained. */
  | { type: 'startHeld'; bundleId: string }
  | { type: 'endMeeting'; meetingId?: string }
  | { type: 'pause' }
  | { type: 'resume' }
  | { type: 'addApp'; path: string }
  | ({ type: 'liveLines' } & LivePanelUpdate)
  | { type: 'notes'; meetingId: string; rev: number; text: string }
  | { type: 'notesOutcome'; meetingId: string; outcome: NotesOutcome }
  | ({ type: 'askAnswer' } & LiveAskAnswer)
  | { type: 'askAdded'; meetingId: string; requestId: string; ok: boolean }
  | { type: 'shutdown' }
  /** The core has taken the meeting: its files may go. */
  | { type: 'done'; meetingId: string };

export type HelperMessage = MeetingMessage | HelperPanelMessage | DictationMessage;

export type MeetingMessage =
  | { type: 'ready'; capabilities?: string[]; protocol?: number }
  | { type: 'status'; active: ActiveMeeting | null }
  | ({ type: 'meeting' } & MeetingReport)
  /** It can't be finished now. The helper keeps it, and reports it later. */
  | { type: 'meetingDeferred'; meetingId?: string; reason?: string }
  /** 16-bit mono samples at 16 kHz; `t` is the first one's time in seconds, on one clock for both sources. */
  | { type: 'pcm'; meetingId: string; source: AudioSource; t: number; data: string }
  | { type: 'discardFailed'; message?: string }
  | ({ type: 'devices' } & DeviceChoice)
  | { type: 'inputs'; inputs: MeetingInput[] }
  | { type: 'apps'; apps: MeetingAppRow[] }
  | { type: 'appSetting'; bundleId: string; setting: MeetingAppSetting }
  /** A meeting waits until the use of the microphone was explained. */
  | { type: 'permissionNeeded'; bundleId: string | null }
  | { type: 'heldCallEnded'; bundleId: string }
  | { type: 'error'; message: string };

/** What the user did in the pill or the panel. */
export type HelperPanelMessage =
  | { type: 'openNoriva'; tab?: LiveTab }
  | { type: 'endingClosed' }
  | { type: 'openSettings' }
  | { type: 'addToNotes'; meetingId: string; lineId: string }
  | { type: 'notesEdit'; meetingId: string; baseRev: number; text: string }
  | { type: 'useAfterMeeting'; meetingId: string; always: boolean }
  | { type: 'useLiveText'; meetingId: string }
  | { type: 'dismissLanguageHint'; meetingId: string }
  | { type: 'ask'; meetingId: string; requestId: string; question: string; files?: DeviceFile[] }
  | { type: 'askAddToNotes'; meetingId: string; requestId: string }
  | { type: 'askOpen'; meetingId: string };

/** A meeting that is over. */
export interface MeetingReport {
  meetingId: string;
  /** How it ended, where the helper tells. With any other than "discarded", missing audio is a recording that failed. */
  status?: string;
  startedAt: string;
  appName: string | null;
  audio: MeetingAudio | null;
  events: ReportedEvent[];
}

export interface MeetingAudio {
  /** An MP4 file with Opus audio. */
  file: string;
  /** Without the pauses. */
  durationSeconds: number;
}

/** Something that happened to the sound during a recording. */
export interface ReportedEvent {
  atSeconds: number;
  kind: string;
  detail: string;
}
