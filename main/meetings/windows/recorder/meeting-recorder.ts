/**
 * Records meetings, and captures a dictation's microphone, on Windows. The sound itself is handled in a hidden page;
 * the recorder drives that page, appends what it encodes to the meeting's file, and sees that the computer's sound
 * keeps coming. A source that is lost is an event; only the loss of the file or of the page ends a recording.
 */
import { createListeners } from '../../../base/listeners.ts';
import type { Schedule } from '../../../base/schedule.ts';
import { messageOf } from '../../../base/values/message-of.ts';
import { numberOf, present, readAll, recordOf, textsOf } from '../../../base/values/stored-values.ts';
import { inputOf } from '../../helper/helper-messages.ts';
import type { MeetingInput } from '../../meeting-devices.ts';
import type { CaptureRequest, CaptureSource } from './capture-messages.ts';
import { createCapturePage, type OpenCaptureWindow } from './capture-page.ts';
import { openRecordingFile, type RecordingFile } from './recording-file.ts';
import { hasProcessLoopback, type SystemAudioProcess } from './system-audio.ts';
import { createHelperSound, createLoopbackSound } from './system-sound.ts';

const SYSTEM_AUDIO_START_TIMEOUT_MS = 5_000;

export interface RecorderDeps {
  openWindow: OpenCaptureWindow;
  /** Absent where the system-audio program is missing. */
  systemAudio?: () => SystemAudioProcess;
  systemAudioStartTimeoutMs?: number;
  windowsRelease: string;
  /** The process whose own sound is left out of a recording. */
  pid: number;
  schedule: Schedule;
  log: (line: string) => void;
}

export interface RecordingRequest {
  file: string;
  microphone: string | null;
  live: boolean;
  /** The path of the application that is to be heard alone. */
  onlyApp?: string;
}

export type DictationSound = { type: 'pcm'; data: Uint8Array } | { type: 'ended' };

/** A listener stays for the recorder's life. */
type On<Told extends unknown[]> = (listener: (...told: Told) => void) => void;

export interface MeetingRecorder {
  /** A `CaptureStartError` says which side could not be captured. */
  start: (request: RecordingRequest) => Promise<void>;
  pause: () => void;
  resume: () => void;
  setLive: (enabled: boolean) => void;
  setMicrophone: (deviceId: string | null) => void;
  /** Answers the application that is now heard alone; none for all sound. */
  setMeetingAudio: (onlyApp: string | undefined) => Promise<string | undefined>;
  /** Fails when the end of the recording is not in its file. */
  stop: () => Promise<{ speechSeconds: number } | undefined>;
  inputs: () => Promise<MeetingInput[]>;
  onPcm: On<[source: CaptureSource, t: number, bytes: Uint8Array]>;
  onLevel: On<[source: CaptureSource, peak: number]>;
  onFailure: On<[message: string]>;
  onEvent: On<[kind: string, detail: string]>;
  onDevicesChanged: On<[]>;
  onMicrophone: On<[deviceId: string | null]>;
  dictationStart: (dictationId: string, microphone: string | null) => Promise<void>;
  /** Never fails. */
  dictationStop: (dictationId: string) => Promise<void>;
  onDictation: On<[dictationId: string, sound: DictationSound]>;
  /** For good: whatever needs the page fails from now on. */
  close: () => void;
}

export function createMeetingRecorder(deps: RecorderDeps): MeetingRecorder {
  const { openWindow, systemAudio, windowsRelease, pid, schedule, log } = deps;
  const pcm = createListeners<[CaptureSource, number, Uint8Array]>();
  const levels = createListeners<[CaptureSource, number]>();
  const failures = createListeners<[string]>();
  const events = createListeners<[string, string]>();
  const devices = createListeners<[]>();
  const microphones = createListeners<[string | null]>();
  const dictations = createListeners<[string, DictationSound]>();
  let file: RecordingFile | undefined;
  let recording = false;
  let dictation: string | undefined;

  const page = createCapturePage(openWindow, schedule, {
    chunk: (bytes) => file?.append(bytes),
    pcm: pcm.tell,
    level: levels.tell,
    microphone: microphones.tell,
    log: (line) => log(`[capture] ${line}`),
    failed: fail,
    dictationPcm: (id, data) => id === dictation && dictations.tell(id, { type: 'pcm', data }),
    dictationEnded: (id) => id === dictation && loseDictation(),
    devicesChanged() {
      devices.tell();
      sound.devicesChanged();
    },
    event(kind, detail) {
      if (kind === 'loopbackEnded') return sound.loopbackEnded(detail);
      log(`[capture] ${kind}: ${detail}`);
      events.tell(kind, detail);
    },
    died(reason) {
      fail(`the capture page stopped (${reason})`);
      loseDictation();
    },
  });

  const soundDeps = { page, log, isRecording: () => recording };
  const sound = systemAudio
    ? createHelperSound({
        ...soundDeps,
        spawn: systemAudio,
        modeFor: (app) =>
          app && hasProcessLoopback(windowsRelease) ? { mode: 'app', app } : { mode: 'exclude', pid },
        rebuilt: (detail) => events.tell('systemAudioRebuilt', detail),
        schedule,
        startTimeoutMs: deps.systemAudioStartTimeoutMs ?? SYSTEM_AUDIO_START_TIMEOUT_MS,
      })
    : createLoopbackSound(soundDeps);

  async function start({ file: path, microphone, live, onlyApp }: RecordingRequest): Promise<void> {
    const opened = await openRecordingFile(path, (failure) => {
      fail(`the recording could not be written: ${messageOf(failure)}`);
      closePage();
    });
    file = opened;
    try {
      await page.load();
      await sound.begin(onlyApp);
      const sources = await page.command(present({ type: 'start', microphone, live, system: sound.system }));
      sound.confirm();
      recording = true;
      log(`recording from ${textsOf(sources).join(' and ')}`);
    } catch (failure) {
      closePage();
      await opened.close();
      throw failure;
    }
  }

  async function stop(): Promise<{ speechSeconds: number } | undefined> {
    if (!recording) {
      await file?.close();
      return undefined;
    }
    recording = false;
    const answer = await page.command({ type: 'stop' }).then(recordOf, (failure) => {
      log(`stop: ${messageOf(failure)}`);
      closePage();
    });
    sound.stop();
    if (!(await file?.close())) throw new Error('the end of the recording could not be written');
    if (!answer) throw new Error('the capture page did not hand over the end of the recording');
    const speechSeconds = numberOf(answer.speechSeconds);
    return speechSeconds === undefined ? undefined : { speechSeconds };
  }

  function fail(message: string): void {
    page.failCommands(message);
    if (!recording) return;
    recording = false;
    sound.stop();
    void file?.close();
    failures.tell(message);
  }

  function closePage(): void {
    loseDictation();
    sound.stop();
    page.close();
  }

  function loseDictation(): void {
    const lost = dictation;
    dictation = undefined;
    if (lost !== undefined) dictations.tell(lost, { type: 'ended' });
  }

  /** A page that doesn't confirm it may still hold the microphone open, so it goes. One that is gone holds nothing. */
  async function letDictationGo(dictationId: string): Promise<void> {
    let isStuck = false;
    try {
      if (page.exists()) await page.command({ type: 'dictationStop', dictationId });
    } catch (failure) {
      log(`dictationStop: ${messageOf(failure)}`);
      isStuck = true;
    }
    if (dictation === dictationId) dictation = undefined;
    if (!isStuck) return;
    fail('the capture page did not stop the dictation');
    closePage();
  }

  function tell(request: CaptureRequest): void {
    if (page.exists()) page.command(request).catch(() => undefined);
  }

  return {
    start,
    stop,
    pause: () => tell({ type: 'pause' }),
    resume: () => tell({ type: 'resume' }),
    setLive: (enabled) => tell({ type: 'live', enabled }),
    setMicrophone(microphone) {
      if (recording) tell({ type: 'microphone', microphone });
    },
    setMeetingAudio: async (onlyApp) => (recording ? sound.choose(onlyApp) : onlyApp),
    inputs: async () => readAll(await page.command({ type: 'inputs' }), inputOf),
    onPcm: pcm.add,
    onLevel: levels.add,
    onFailure: failures.add,
    onEvent: events.add,
    onDevicesChanged: devices.add,
    onMicrophone: microphones.add,
    onDictation: dictations.add,
    async dictationStart(dictationId, microphone) {
      dictation = dictationId;
      try {
        await page.command({ type: 'dictationStart', dictationId, microphone });
      } catch (failure) {
        if (dictation === dictationId) dictation = undefined;
        void letDictationGo(dictationId);
        throw failure;
      }
    },
    async dictationStop(dictationId) {
      if (dictation === dictationId) await letDictationGo(dictationId);
    },
    close() {
      recording = false;
      closePage();
      page.retire();
    },
  };
}
