/** Sound as a meeting's recording holds it: Opus in an MP4 file. */
import { createRequire } from 'node:module';
import {
  BufferSource,
  BufferTarget,
  EncodedAudioPacketSource,
  EncodedPacket,
  EncodedPacketSink,
  Input,
  MP4,
  Mp4OutputFormat,
  Output,
} from 'mediabunny';
import type OpusScript from 'opusscript';

/** Of the 16-bit mono samples that go in and come out. */
export const RECORDING_RATE = 16_000;
const PACKET_SECONDS = 0.02;
const PACKET_SAMPLES = RECORDING_RATE * PACKET_SECONDS;
const BITS_PER_SECOND = 48_000;

/** The codec finds its compiled half beside itself, so it stays out of every bundle. */
function withCodec<Result>(work: (codec: OpusScript) => Result): Result {
  const Codec: typeof OpusScript = createRequire(import.meta.url)('opusscript');
  const codec = new Codec(RECORDING_RATE, 1, Codec.Application.AUDIO);
  try {
    return work(codec);
  } finally {
    codec.delete();
  }
}

export async function toOpusMp4(pcm: Uint8Array): Promise<Uint8Array> {
  const packetBytes = PACKET_SAMPLES * 2;
  const packets = withCodec((codec) => {
    codec.setBitrate(BITS_PER_SECOND);
    return Array.from({ length: Math.max(1, Math.ceil(pcm.length / packetBytes)) }, (_, place) => {
      const sound = pcm.subarray(place * packetBytes, (place + 1) * packetBytes);
      return codec.encode(Buffer.concat([sound], packetBytes), PACKET_SAMPLES);
    });
  });

  const target = new BufferTarget();
  const output = new Output({ format: new Mp4OutputFormat(), target });
  const track = new EncodedAudioPacketSource('opus');
  output.addAudioTrack(track);
  await output.start();
  const decoderConfig = { codec: 'opus', numberOfChannels: 1, sampleRate: 48_000 };
  for (const [place, packet] of packets.entries()) {
    await track.add(new EncodedPacket(packet, 'key', place * PACKET_SECONDS, PACKET_SECONDS), {
      decoderConfig,
    });
  }
  await output.finalize();
  return new Uint8Array(target.buffer ?? new ArrayBuffer(0));
}

/** Fails for a file that is anything else. */
export async function fromOpusMp4(file: Uint8Array): Promise<Uint8Array> {
  const track = await new Input({ formats: [MP4], source: new BufferSource(file) }).getPrimaryAudioTrack();
  if (!track || (await track.getCodec()) !== 'opus') throw new Error('The file has no Opus track.');
  const packets: Buffer[] = [];
  for await (const { data } of new EncodedPacketSink(track).packets()) packets.push(Buffer.from(data));
  return withCodec((codec) => Buffer.concat(packets.map((packet) => codec.decode(packet))));
}
