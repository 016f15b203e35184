/**
 * One meeting's recording. The microphone and the computer's sound are mixed into one stream for the encoder; each is
 * also tapped by itself, for its level and for the frames of live text.
 */
import { oneAtATime } from '../../main/base/one-at-a-time.ts';
import { elapsed } from '../../main/base/schedule.ts';
import { messageOf } from '../../main/base/values/message-of.ts';
import type { CaptureReports, CaptureSource } from '../../main/meetings/windows/recorder/capture-messages.ts';
import { CaptureStartError } from '../../main/meetings/windows/recorder/capture-start-error.ts';
import { type Devices, microphoneRefused } from './devices.ts';
import { createGraph } from './graph.ts';
import { createMonoFramer, downsampleTo16k, peakOf, TARGET_RATE } from './pcm.ts';
import { watchSources } from './source-watch.ts';

/** -45 dBFS: a block above it counts as speech. */
const SPEECH_PEAK = 10 ** (-45 / 20);
const MIME_TYPE = 'audio/webm;codecs=opus';
const BITS_PER_SECOND = 48_000;
/** As much as a crash can cost. */
const TIMESLICE_MS = 1_000;
const HELPER_QUEUE_SAMPLES = 24_000;
const WATCHDOG_MS = 1_000;
const BLOCK_SAMPLES = 4_096;
const LIVE_FRAME_SAMPLES = 1_600;

export interface RecordingOptions {
  microphone: string | null;
  /** Whether the computer's sound is handed in as frames, or captured here with the display. */
  mode: 'helper' | 'loopback';
  devices: Devices;
  reports: CaptureReports;
  isLive: () => boolean;
  ended: () => void;
}

export interface Recording {
  pause: () => void;
  resume: () => void;
  takeSystemAudio: (frame: Uint8Array) => void;
  chooseMicrophone: (deviceId: string | null) => void;
  restartLoopback: () => Promise<void>;
  devicesChanged: () => void;
  /** Ends when the last chunk has been sent. */
  stop: () => Promise<{ speechSeconds: number }>;
}

export async function startRecording(options: RecordingOptions): Promise<Recording> {
  const { mode, devices, reports, isLive } = options;
  const { microphone, loopback } = await openSources(options);
  const graph = createGraph();
  await graph.ready;
  const { context } = graph;
  const player = mode === 'helper' ? graph.player(HELPER_QUEUE_SAMPLES) : undefined;
  const inputs = { system: player?.node ?? context.createGain(), mic: context.createGain() };
  const mix = new MediaStreamAudioDestinationNode(context, { channelCount: 1 });
  let paused = false;
  let speechSeconds = 0;

  inputs.system.connect(mix);
  inputs.mic.connect(mix);
  graph.tap(BLOCK_SAMPLES, [
    [inputs.system, listenerOf('system')],
    [inputs.mic, listenerOf('mic')],
  ]);
  const encoder = new MediaRecorder(mix.stream, { mimeType: MIME_TYPE, audioBitsPerSecond: BITS_PER_SECOND });
  const watch = watchSources({
    microphone,
    wanted: options.microphone,
    loopback,
    connect: (source, feed) => feed.connect(inputs[source], context),
    devices,
    reports,
    now: elapsed,
  });
  const watchdog = setInterval(watch.checkSources, WATCHDOG_MS);

  const inTurn = oneAtATime();
  const encoderEnded = new Promise((resolve) => encoder.addEventListener('stop', resolve));
  encoder.ondataavailable = ({ data }) => {
    if (data.size === 0) return;
    inTurn(async () => reports.chunk(new Uint8Array(await data.arrayBuffer()))).catch(fail);
  };
  encoder.onerror = ({ error }) => fail(error);
  encoder.start(TIMESLICE_MS);

  function listenerOf(source: CaptureSource) {
    const framer = createMonoFramer(LIVE_FRAME_SAMPLES, ({ buffer }, end) =>
      reports.pcm(source, end - LIVE_FRAME_SAMPLES / TARGET_RATE, new Uint8Array(buffer)),
    );
    return (samples: Float32Array, end: number): void => {
      if (paused) return;
      const peak = peakOf(samples);
      if (peak > SPEECH_PEAK) speechSeconds += samples.length / context.sampleRate;
      reports.level(source, Math.min(1, peak));
      if (source === 'mic') watch.microphoneBlock(peak, end);
      if (isLive()) framer.push(downsampleTo16k(samples, context.sampleRate), end);
    };
  }

  function fail(failure: unknown): void {
    reports.failed(`recorder: ${messageOf(failure)}`);
    tearDown();
  }

  function tearDown(): void {
    encoder.onerror = null;
    encoder.ondataavailable = null;
    if (encoder.state !== 'inactive') encoder.stop();
    clearInterval(watchdog);
    watch.close();
    graph.close();
    options.ended();
  }

  return {
    chooseMicrophone: watch.chooseMicrophone,
    restartLoopback: watch.restartLoopback,
    devicesChanged() {
      if (encoder.state !== 'inactive') watch.devicesChanged();
    },
    takeSystemAudio(frame) {
      if (paused || !player) return;
      watch.helperFrameCame();
      player.push(new Int16Array(frame.slice().buffer));
    },
    pause() {
      paused = true;
      player?.clear();
      watch.pause();
      if (encoder.state === 'recording') encoder.pause();
    },
    resume() {
      paused = false;
      watch.resume();
      if (encoder.state === 'paused') encoder.resume();
    },
    async stop() {
      if (encoder.state !== 'inactive') encoder.stop();
      await encoderEnded;
      await inTurn(async () => tearDown());
      return { speechSeconds };
    },
  };
}

/** Both, or neither. Without the other side of the call there is no meeting, so that is the reason given first. */
async function openSources({ microphone: wanted, mode, devices }: RecordingOptions) {
  const loopback = mode === 'loopback' ? await devices.systemStream() : undefined;
  const microphone = await devices.openMicrophone(wanted);
  if (mode === 'loopback' && !loopback) {
    if (typeof microphone !== 'string') microphone.feed.close();
    throw new CaptureStartError('systemAudio', "the PC's sound could not be captured");
  }
  if (typeof microphone === 'string') {
    loopback?.close();
    throw microphoneRefused(microphone);
  }
  return { microphone, loopback };
}
