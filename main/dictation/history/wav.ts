/** Dictation audio is 16 kHz mono signed 16-bit little-endian PCM everywhere. It gets a header only to be played. */
export const SAMPLE_RATE = 16_000;
const SAMPLE_BYTES = 2;
export const BYTES_PER_MS = (SAMPLE_RATE * SAMPLE_BYTES) / 1000;

const HEADER_BYTES = 44;
const FORMAT_BYTES = 16;
const UNCOMPRESSED = 1;
const MONO = 1;

export function wavOf(pcm: Uint8Array): Uint8Array {
  const wav = new Uint8Array(HEADER_BYTES + pcm.length);
  const header = Buffer.from(wav.buffer);
  header.write('RIFF', 0);
  header.writeUInt32LE(wav.length - 8, 4);
  header.write('WAVEfmt ', 8);
  header.writeUInt32LE(FORMAT_BYTES, 16);
  header.writeUInt16LE(UNCOMPRESSED, 20);
  header.writeUInt16LE(MONO, 22);
  header.writeUInt32LE(SAMPLE_RATE, 24);
  header.writeUInt32LE(SAMPLE_RATE * SAMPLE_BYTES, 28);
  header.writeUInt16LE(SAMPLE_BYTES, 32);
  header.writeUInt16LE(SAMPLE_BYTES * 8, 34);
  header.write('data', 36);
  header.writeUInt32LE(pcm.length, 40);
  wav.set(pcm, HEADER_BYTES);
  return wav;
}
