const SAMPLES_PER_SECOND = 4_000;
const SILENCE = 0x80;
const HEADER_BYTES = 44;

export function quietAudioBytes(durationMillis: number): number {
  return HEADER_BYTES + Math.round((durationMillis / 1000) * SAMPLES_PER_SECOND);
}

/** A recording of nothing that can be played and sought in: one byte a sample, uncompressed. */
export function quietAudio(durationMillis: number): Buffer {
  const file = Buffer.alloc(quietAudioBytes(durationMillis), SILENCE);
  file.write('RIFF', 0, 'latin1');
  file.writeUInt32LE(file.length - 8, 4);
  file.write('WAVEfmt ', 8, 'latin1');
  file.writeUInt32LE(16, 16);
  // Plain samples, one channel.
  file.writeUInt16LE(1, 20);
  file.writeUInt16LE(1, 22);
  file.writeUInt32LE(SAMPLES_PER_SECOND, 24);
  file.writeUInt32LE(SAMPLES_PER_SECOND, 28);
  file.writeUInt16LE(1, 32);
  file.writeUInt16LE(8, 34);
  file.write('data', 36, 'latin1');
  file.writeUInt32LE(file.length - HEADER_BYTES, 40);
  return file;
}
