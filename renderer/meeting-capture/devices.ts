/** The computer's microphones and its own sound, as the platform hands them to a page. */
import { messageOf } from '../../main/base/values/message-of.ts';
import type { MeetingInput } from '../../main/meetings/meeting-devices.ts';
import { CaptureStartError } from '../../main/meetings/windows/recorder/capture-start-error.ts';

/** Entries that stand for whichever device the system has chosen. */
const ALIASES = ['default', 'communications'];

/** The other side of a call is recorded too, and a transcriber does better with a voice as it was. */
const UNPROCESSED = { echoCancellation: false, noiseSuppression: false, autoGainControl: false };

/** Sound that is being captured. */
export interface Feed {
  /** Neither muted nor ended. */
  isLive: () => boolean;
  onEnded: (listener: () => void) => void;
  connect: (into: AudioNode, graph: AudioContext) => void;
  close: () => void;
}

/** `deviceId` is null where the default device opened. */
export type OpenedMicrophone = { feed: Feed; deviceId: string | null };
export type MicrophoneRefusal = 'denied' | 'missing';

export interface Devices {
  /** The default device takes the place of one that fails. */
  openMicrophone: (deviceId: string | null) => Promise<OpenedMicrophone | MicrophoneRefusal>;
  systemStream: () => Promise<Feed | undefined>;
  inputs: () => Promise<MeetingInput[]>;
}

export function createDevices(media: MediaDevices, log: (line: string) => void): Devices {
  async function openMicrophone(deviceId: string | null): Promise<OpenedMicrophone | MicrophoneRefusal> {
    try {
      const audio = { ...UNPROCESSED, ...(deviceId !== null && { deviceId: { exact: deviceId } }) };
      return { feed: feedOf(await media.getUserMedia({ audio })), deviceId };
    } catch (failure) {
      if (deviceId !== null) return openMicrophone(null);
      log(`no microphone: ${messageOf(failure)}`);
      return failure instanceof Error && failure.name === 'NotAllowedError' ? 'denied' : 'missing';
    }
  }

  async function systemStream(): Promise<Feed | undefined> {
    try {
      const stream = await media.getDisplayMedia({ video: true, audio: true });
      for (const track of stream.getVideoTracks()) {
        track.stop();
        stream.removeTrack(track);
      }
      if (stream.getAudioTracks().length > 0) return feedOf(stream);
      log('no system audio');
    } catch (failure) {
      log(`no system audio: ${messageOf(failure)}`);
    }
    return undefined;
  }

  async function inputs(): Promise<MeetingInput[]> {
    const microphones = (await media.enumerateDevices()).filter(({ kind }) => kind === 'audioinput');
    const defaultGroup = microphones.find(({ deviceId }) => deviceId === 'default')?.groupId;
    return microphones
      .filter(({ deviceId }) => !ALIASES.includes(deviceId))
      .map(({ deviceId, label, groupId }) => ({
        uid: deviceId,
        name: label,
        transport: 'other',
        ...(groupId === defaultGroup && { isDefault: true }),
      }));
  }

  return { openMicrophone, systemStream, inputs };
}

export function microphoneRefused(refusal: MicrophoneRefusal): CaptureStartError {
  const problem = refusal === 'denied' ? 'microphoneDenied' : 'microphoneMissing';
  return new CaptureStartError(problem, 'the microphone could not be captured');
}

function feedOf(stream: MediaStream): Feed {
  let entry: AudioNode | undefined;
  return {
    isLive: () => stream.getAudioTracks().some(({ muted, readyState }) => !muted && readyState === 'live'),
    onEnded(listener) {
      for (const track of stream.getAudioTracks()) track.addEventListener('ended', listener);
    },
    connect(into, graph) {
      entry = graph.createMediaStreamSource(stream);
      entry.connect(into);
    },
    close() {
      entry?.disconnect();
      for (const track of stream.getTracks()) track.stop();
    },
  };
}
