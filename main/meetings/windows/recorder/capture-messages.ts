/**
 * Everything that passes between the meeting recorder and its hidden capture page. Both sides are compiled against
 * this one file, so it knows neither Node nor a document.
 */
export type CaptureSource = 'mic' | 'system';

/** Why a capture could not start, where the person can do something about it. */
export const CAPTURE_PROBLEMS = ['microphoneDenied', 'microphoneMissing', 'systemAudio'] as const;
export type CaptureProblem = (typeof CAPTURE_PROBLEMS)[number];

/** A microphone is named by its device id; null is the system's default. */
export type CaptureRequest =
  | { type: 'start'; microphone: string | null; live: boolean; system?: 'helper' }
  | { type: 'stop' | 'pause' | 'resume' | 'restartLoopback' | 'inputs' }
  | { type: 'live'; enabled: boolean }
  | { type: 'microphone'; microphone: string | null }
  | { type: 'dictationStart'; dictationId: string; microphone: string | null }
  | { type: 'dictationStop'; dictationId: string };

export type CaptureCommand = CaptureRequest & { id: number };

export type CaptureReply =
  | { id: number; ok: true; value?: unknown }
  | { id: number; ok: false; error: string; problem?: CaptureProblem };

export type CaptureEvent =
  | [kind: 'microphoneUnavailable', detail: MicrophoneTrouble]
  | [kind: 'microphoneRebuilt', detail: 'restored' | 'silent' | 'ended']
  | [kind: 'systemAudioUnavailable', detail: 'sourceInterrupted']
  | [kind: 'systemAudioRebuilt', detail: 'restored']
  | [kind: 'loopbackEnded', detail: 'deviceLost' | 'deviceChanged'];

export type MicrophoneTrouble = 'sourceInterrupted' | 'silent' | 'ended' | 'deviceLost' | 'streamError';

/** What the page tells the recorder. Nothing is answered, and the order is kept. */
export interface CaptureReports {
  reply: (reply: CaptureReply) => void;
  /** The next piece of the WebM recording. */
  chunk: (bytes: Uint8Array) => void;
  /** 100 ms of one source at 16 kHz, from the time `t` in seconds on a clock that both sources share. */
  pcm: (source: CaptureSource, t: number, bytes: Uint8Array) => void;
  level: (source: CaptureSource, peak: number) => void;
  log: (line: string) => void;
  /** The encoder gave up, and the recording with it. */
  failed: (message: string) => void;
  devicesChanged: () => void;
  dictationPcm: (dictationId: string, bytes: Uint8Array) => void;
  dictationEnded: (dictationId: string) => void;
  /** The one that records now. */
  microphone: (deviceId: string | null) => void;
  event: (...event: CaptureEvent) => void;
}

export interface CaptureBridge extends CaptureReports {
  onCommand: (listener: (command: CaptureCommand) => void) => void;
  /** 100 ms of the computer's sound at 48 kHz, from the system-audio helper. */
  onSystemAudio: (listener: (frame: Uint8Array) => void) => void;
}

/** A report travels as its name, followed by its arguments. */
export const CAPTURE_CHANNELS = {
  command: 'meeting-capture:command',
  systemAudio: 'meeting-capture:system-audio',
  report: 'meeting-capture:report',
} as const;
