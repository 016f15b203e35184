/**
 * A recording is WebM, which can be appended to and read up to wherever it was cut off; what is uploaded is MP4. The
 * Opus packets are copied from the one to the other as they are and laid end to end, so a pause leaves no gap.
 */
import { open, rm } from 'node:fs/promises';
import { setImmediate as giveWay } from 'node:timers/promises';
import {
  EncodedPacketSink,
  FilePathSource,
  Input,
  type InputAudioTrack,
  MATROSKA,
  MP4,
  UnsupportedInputFormatError,
  WEBM,
} from 'mediabunny';
import { type Move, patiently } from '../../../base/replace-file.ts';
import { createOpusMp4 } from './opus-mp4.ts';

const PACKETS_PER_TURN = 256;

/** False where the source holds no sound. Only a finished file ever has the target's name. */
export async function remuxOpusWebm(
  source: string,
  target: string,
  rename: Move,
  signal?: AbortSignal,
): Promise<boolean> {
  signal?.throwIfAborted();
  // A virus scanner looks at a new file first. Only that is waited for: a long recording is copied once.
  await patiently(async () => (await open(source)).close());
  const partial = `${target}.partial`;
  // A read ahead that fails while nobody waits for it fails again when its bytes are asked for.
  const recording = new FilePathSource(source, { handleUnhandledError: () => undefined });
  const input = new Input({ source: recording, formats: [WEBM, MATROSKA] });
  try {
    const track = await audioTrackOf(input);
    const pieces = track && (await copyPackets(track, signal));
    if (!pieces) return false;
    await writeDurably(partial, pieces, signal);
    signal?.throwIfAborted();
    await rename(partial, target);
    return true;
  } finally {
    input.dispose();
    await rm(partial, { force: true }).catch(() => undefined);
  }
}

/** As long as the packets of a finished file play. */
export async function soundSeconds(file: string): Promise<number> {
  const input = new Input({ source: new FilePathSource(file), formats: [MP4] });
  try {
    return await input.computeDuration();
  } finally {
    input.dispose();
  }
}

async function audioTrackOf(input: Input): Promise<InputAudioTrack | null> {
  try {
    return await input.getPrimaryAudioTrack();
  } catch (failure) {
    if (failure instanceof UnsupportedInputFormatError) return null;
    throw failure;
  }
}

async function copyPackets(track: InputAudioTrack, signal?: AbortSignal): Promise<Uint8Array[] | undefined> {
  const codec = await track.getCodec();
  const header = codec === 'opus' && (await track.getDecoderConfig())?.description;
  if (!header) throw new Error(`the recording is not Opus: ${codec}`);
  const mp4 = createOpusMp4(
    ArrayBuffer.isView(header)
      ? Buffer.from(header.buffer, header.byteOffset, header.byteLength)
      : Buffer.from(header),
  );
  let count = 0;
  for await (const { data } of new EncodedPacketSink(track).packets()) {
    signal?.throwIfAborted();
    mp4.add(data, opusPacketSeconds(data));
    count += 1;
    if (count % PACKETS_PER_TURN === 0) await giveWay();
  }
  return count > 0 ? mp4.finish() : undefined;
}

/** Flushed before it gets its name: an audio file that exists is never made again, and is taken for the meeting. */
async function writeDurably(path: string, pieces: Uint8Array[], signal?: AbortSignal): Promise<void> {
  const file = await open(path, 'w');
  try {
    for (const piece of pieces) {
      signal?.throwIfAborted();
      await file.appendFile(piece);
    }
    await file.sync();
  } finally {
    await file.close();
  }
}

/** How long a packet plays, from its first byte, as RFC 6716 lays it out in section 3.1. */
export function opusPacketSeconds([toc = 0, frameCount = 0]: Uint8Array): number {
  const configuration = toc >> 3;
  const lengths = configuration < 12 ? [10, 20, 40, 60] : configuration < 16 ? [10, 20] : [2.5, 5, 10, 20];
  const frameMs = lengths[configuration % lengths.length] ?? 0;
  const frames = [1, 2, 2][toc & 0b11] ?? frameCount & 0b11_1111;
  return (frames * frameMs) / 1_000;
}
