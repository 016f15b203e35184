/**
 * The meetings on the helper's disk, a folder each. The sound is written as it comes, so that a run that dies loses
 * none of it; the MP4 file is made when the meeting is reported.
 */
import {
  appendFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { homedir } from 'node:os';
import { basename, join } from 'node:path';
import type { AudioSource, MeetingReport } from '../../../main/meetings/helper/helper-protocol.ts';
import { RECORDING_RATE, toOpusMp4 } from '../../speech/opus-mp4.ts';
import { toPcm16 } from '../../speech/pcm.ts';
import { listenTo } from '../room.ts';

export type Begun = Pick<MeetingReport, 'meetingId' | 'appName' | 'startedAt'>;

/**
 * The environment variable moves the whole store elsewhere; without it the meetings lie under the
 * home folder.
 */
const FOLDER = join(process.env.NORIVA_MEETING_DATA ?? join(homedir(), '.noriva-helper'), 'helper-meetings');
/**
 * A frame is a tenth of a second, which is why record divides its frame count by 10 to get
 * seconds.
 */
const FORMAT = { sampleRate: RECORDING_RATE, frameSamples: RECORDING_RATE / 10 };
/**
 * Only the last segment of the id counts, so "a/b" leads to the folder b. Without a name this is
 * the meeting's folder itself.
 */
const fileOf = (meetingId: string, name = '') => join(FOLDER, basename(meetingId), name);

interface Recording {
  isPaused: () => boolean;
  onFrame: (source: AudioSource, t: number, frame: Uint8Array) => void;
}

/** Gives what stops it. */
export function record(meeting: Begun, { isPaused, onFrame }: Recording): () => void {
  const { meetingId } = meeting;
  mkdirSync(fileOf(meetingId), { recursive: true });
  // Empties what an earlier recording under the same id left, and lets reportOf find a file even
  // if no frame comes.
  writeFileSync(fileOf(meetingId, 'sound.pcm'), '');
  writeFileSync(fileOf(meetingId, 'meeting.json'), JSON.stringify(meeting));
  // Frames that still wait for their partner from the other source.
  const unmixed: Record<AudioSource, Float32Array[]> = { mic: [], system: [] };
  let frames = 0;

  // Whichever source comes second completes the pair. If two microphone frames wait when a call
  // frame arrives, it is mixed with the older one and the newer one stays queued.
  const take = (source: AudioSource) => (samples: Float32Array) => {
    unmixed[source].push(samples);
    const [[mic], [system]] = [unmixed.mic, unmixed.system];
    if (!mic || !system) return;
    unmixed.mic.shift();
    unmixed.system.shift();
    // Counted before the pause is looked at, so the time runs on through it: the 26th pair has t =
    // 2.5 whether or not earlier ones were dropped.
    const t = frames++ / 10;
    if (isPaused()) return;
    appendFileSync(
      fileOf(meetingId, 'sound.pcm'),
      toPcm16(mic.map((sample, at) => sample + (system[at] ?? 0))),
    );
    onFrame('mic', t, toPcm16(mic));
    onFrame('system', t, toPcm16(system));
  };
  const taps = [listenTo('microphone', FORMAT, take('mic')), listenTo('call', FORMAT, take('system'))];
  return () => {
    for (const { stop } of taps) stop();
  };
}

export function keptMeetings(): string[] {
  // A folder without meeting.json is passed over, since reportOf could not read it.
  return existsSync(FOLDER) ? readdirSync(FOLDER).filter((id) => existsSync(fileOf(id, 'meeting.json'))) : [];
}

export async function reportOf(meetingId: string): Promise<MeetingReport> {
  const meeting: Begun = JSON.parse(readFileSync(fileOf(meetingId, 'meeting.json'), 'utf8'));
  // After discardSound a meeting can still be reported, but without audio, even if its MP4 file is
  // there.
  if (!existsSync(fileOf(meetingId, 'sound.pcm'))) return { ...meeting, audio: null, events: [] };
  const sound = readFileSync(fileOf(meetingId, 'sound.pcm'));
  const file = fileOf(meetingId, 'recording.mp4');
  // An upload may be reading the one that an earlier run made.
  if (!existsSync(file)) writeFileSync(file, await toOpusMp4(sound));
  // The length is in bytes and a sample takes two, hence the halving before the division by the
  // rate.
  return { ...meeting, audio: { file, durationSeconds: sound.length / 2 / RECORDING_RATE }, events: [] };
}

/**
 * Unlike remove, this throws when the file is already gone, because force is not set.
 */
export const discardSound = (meetingId: string) => rmSync(fileOf(meetingId, 'sound.pcm'));
export const remove = (meetingId: string) => rmSync(fileOf(meetingId), { recursive: true, force: true });
