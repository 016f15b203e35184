/** WebM as a browser streams it while it records: a segment and clusters that don't know their own length. */
import { readFile } from 'node:fs/promises';
import { BufferSource, EncodedPacketSink, Input, MP4 } from 'mediabunny';

export const PACKET_MS = 60;
/** Mono, 312 samples to skip, recorded at 48 kHz. */
export const OPUS_HEAD = Buffer.from('4f707573486561640101380180bb0000000000', 'hex');
const UNKNOWN_LENGTH = '01ffffffffffffff';

const hex = (digits: string) => Buffer.from(digits, 'hex');

function element(id: string, ...content: Uint8Array[]): Buffer {
  const body = Buffer.concat(content);
  return Buffer.concat([hex(id), Buffer.of(0x40 | (body.length >> 8), body.length & 0xff), body]);
}

export function webmHeader(codec = 'A_OPUS'): Buffer {
  const audio = element('e1', element('b5', hex('473b8000')), element('9f', hex('01')));
  const track = [element('d7', hex('01')), element('73c5', hex('01')), element('83', hex('02'))];
  const coding = [element('86', Buffer.from(codec)), element('63a2', OPUS_HEAD)];
  return Buffer.concat([
    element('1a45dfa3', element('4282', Buffer.from('webm')), element('4287', hex('04'))),
    hex(`18538067${UNKNOWN_LENGTH}`),
    element('1549a966', element('2ad7b1', hex('0f4240'))),
    element('1654ae6b', element('ae', ...track, ...coding, audio)),
  ]);
}

/** Three frames of 20 ms, told apart by what they are filled with. */
export function opusPacket(number: number, bytes = 8 + (number % 5)): Buffer {
  return Buffer.alloc(bytes, number % 256).fill(hex('fb03'), 0, 2);
}

export function webmCluster(atMs: number, packets: Uint8Array[]): Buffer {
  const blocks = packets.map((packet, place) => {
    const offset = place * PACKET_MS;
    return element('a3', Buffer.of(0x81, offset >> 8, offset & 0xff, 0x80), packet);
  });
  const time = element('e7', hex(atMs.toString(16).padStart(8, '0')));
  return Buffer.concat([hex(`1f43b675${UNKNOWN_LENGTH}`), time, ...blocks]);
}

export async function readMp4(path: string) {
  const input = new Input({ formats: [MP4], source: new BufferSource(await readFile(path)) });
  const track = await input.getPrimaryAudioTrack();
  if (!track) throw new Error('The file has no sound.');
  const packets: Buffer[] = [];
  for await (const { data } of new EncodedPacketSink(track).packets()) packets.push(Buffer.from(data));
  return { packets, seconds: await track.computeDuration(), config: await track.getDecoderConfig() };
}
