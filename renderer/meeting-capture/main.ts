/**
 * The hidden page in which all sound is captured on Windows: a meeting's recording, its live frames and levels, and a
 * dictation's microphone. It does what the recorder in the core commands, each command as soon as it comes.
 */
import { messageOf } from '../../main/base/values/message-of.ts';
import type { CaptureBridge, CaptureRequest } from '../../main/meetings/windows/recorder/capture-messages.ts';
import { CaptureStartError } from '../../main/meetings/windows/recorder/capture-start-error.ts';
import { createDevices } from './devices.ts';
import { createDictation } from './dictation.ts';
import { type Recording, startRecording } from './recording.ts';

declare const norivaCapture: CaptureBridge;

const bridge = norivaCapture;
const devices = createDevices(navigator.mediaDevices, bridge.log);
const dictation = createDictation(devices, bridge);
let recording: Recording | undefined;
let live = false;

bridge.onCommand(async (command) => {
  const { id } = command;
  try {
    bridge.reply({ id, ok: true, value: await perform(command) });
  } catch (failure) {
    const problem = failure instanceof CaptureStartError ? failure.problem : undefined;
    bridge.reply({ id, ok: false, error: messageOf(failure), problem });
  }
});

bridge.onSystemAudio((frame) => recording?.takeSystemAudio(frame));

navigator.mediaDevices.addEventListener('devicechange', () => {
  bridge.devicesChanged();
  recording?.devicesChanged();
});

function perform(request: CaptureRequest): unknown {
  const { type } = request;
  switch (type) {
    case 'start':
      return start(request);
    case 'stop':
      return recording?.stop();
    case 'pause':
      return recording?.pause();
    case 'resume':
      return recording?.resume();
    case 'live':
      live = request.enabled;
      return undefined;
    case 'microphone':
      return recording?.chooseMicrophone(request.microphone ?? null);
    case 'restartLoopback':
      return recording?.restartLoopback();
    case 'inputs':
      return devices.inputs();
    case 'dictationStart':
      return dictation.start(request.dictationId, request.microphone ?? null);
    case 'dictationStop':
      return dictation.stop(request.dictationId);
    default:
      throw new Error(`unknown command ${type}`);
  }
}

async function start(request: Extract<CaptureRequest, { type: 'start' }>): Promise<string[]> {
  if (recording) return [];
  // Before the devices open, so that a switch that comes meanwhile isn't undone.
  live = request.live;
  recording = await startRecording({
    microphone: request.microphone ?? null,
    mode: request.system === 'helper' ? 'helper' : 'loopback',
    devices,
    reports: bridge,
    isLive: () => live,
    ended() {
      recording = undefined;
    },
  });
  return ['the microphone', 'the system audio'];
}
