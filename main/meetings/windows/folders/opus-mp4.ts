/**
 * An MP4 file with one Opus track and its index ahead of the sound ("Encapsulation of Opus in ISO Base Media File
 * Format"). The package that reads recordings can write one too, but builds its index in a single step at the end,
 * which holds the core up for a second after a long meeting. Here the index grows with the packets.
 */

/** Opus counts its samples at this rate, whatever was recorded. */
const TIMESCALE = 48_000;
const MOVIE_TIMESCALE = 1_000;
const PACKETS_PER_CHUNK = 256;
const BOX_HEADER_BYTES = 8;
/** Fixed-point numbers, with 16 and 8 bits behind the point. */
const ONE_16 = 0x1_0000;
const ONE_8 = 0x100;
const IDENTITY_MATRIX = u32(ONE_16, 0, 0, 0, ONE_16, 0, 0, 0, 0x4000_0000);

export interface OpusMp4 {
  add: (packet: Uint8Array, seconds: number) => void;
  /** The bytes of the file, in order. */
  finish: () => Uint8Array[];
}

interface Chunk {
  sound: Buffer;
  /** Its part of the table of packet sizes. */
  sizes: Buffer;
  packets: number;
}

/** Packets of one duration that follow each other. */
interface Run {
  packets: number;
  samples: number;
}

/** `header` is the stream's identification header, which begins with "OpusHead". */
export function createOpusMp4(header: Buffer): OpusMp4 {
  const description = sampleDescription(header);
  const chunks: Chunk[] = [];
  const runs: Run[] = [];
  let waiting: Uint8Array[] = [];

  function closeChunk(): void {
    if (waiting.length === 0) return;
    const sizes = table(waiting.map(({ length }) => length));
    chunks.push({ sound: Buffer.concat(waiting), sizes, packets: waiting.length });
    waiting = [];
  }

  return {
    add(packet, seconds) {
      const samples = Math.round(seconds * TIMESCALE);
      const run = runs.at(-1);
      if (run?.samples === samples) run.packets += 1;
      else runs.push({ packets: 1, samples });
      if (waiting.push(packet) === PACKETS_PER_CHUNK) closeChunk();
    },
    finish() {
      closeChunk();
      const fileType = box('ftyp', ascii('isom'), u32(0x200), ascii('isomiso2mp41'));
      const samples = sum(runs.map((run) => run.packets * run.samples));
      const indexFor = (soundStart: number) =>
        movie(samples, sampleTable(description, runs, chunks, soundStart));
      // The index says where the sound lies, which is behind the index.
      const index = indexFor(fileType.length + indexFor(0).length + BOX_HEADER_BYTES);
      const sound = chunks.map((chunk) => chunk.sound);
      const soundBytes = sum(sound.map(({ length }) => length));
      return [fileType, index, u32(BOX_HEADER_BYTES + soundBytes), ascii('mdat'), ...sound];
    },
  };
}

function movie(samples: number, tables: Buffer): Buffer {
  const duration = Math.ceil((samples * MOVIE_TIMESCALE) / TIMESCALE);
  const trackId = 1;
  const enabledAndInMovie = 3;
  const undeterminedLanguage = 0x55c4;
  // In its second version, whose 64 bits last longer than a day of samples.
  const mediaHeader = [
    u32(1 << 24),
    zeros(16),
    u32(TIMESCALE, Math.floor(samples / 2 ** 32), samples % 2 ** 32),
  ];
  const inThisFile = box('dinf', box('dref', u32(0, 1), box('url ', u32(1))));
  return box(
    'moov',
    box(
      'mvhd',
      u32(0, 0, 0, MOVIE_TIMESCALE, duration, ONE_16),
      u16(ONE_8),
      zeros(10),
      IDENTITY_MATRIX,
      zeros(24),
      u32(trackId + 1),
    ),
    box(
      'trak',
      box(
        'tkhd',
        u32(enabledAndInMovie, 0, 0, trackId, 0, duration, 0, 0),
        u16(0, 0, ONE_8, 0),
        IDENTITY_MATRIX,
        u32(0, 0),
      ),
      box(
        'mdia',
        box('mdhd', ...mediaHeader, u16(undeterminedLanguage, 0)),
        box('hdlr', u32(0, 0), ascii('soun'), zeros(12), ascii('SoundHandler\0')),
        box('minf', box('smhd', u32(0, 0)), inThisFile, tables),
      ),
    ),
  );
}

function sampleTable(description: Buffer, runs: Run[], chunks: Chunk[], soundStart: number): Buffer {
  let next = soundStart;
  const offsets = chunks.map(({ sound }) => {
    next += sound.length;
    return next - sound.length;
  });
  const chunkLengths = chunks.flatMap(({ packets }, place) =>
    packets === chunks[place - 1]?.packets ? [] : [u32(place + 1, packets, 1)],
  );
  const sizes = Buffer.concat(chunks.map((chunk) => chunk.sizes));
  return box(
    'stbl',
    box('stsd', u32(0, 1), description),
    box('stts', u32(0, runs.length), table(runs.flatMap(({ packets, samples }) => [packets, samples]))),
    box('stsc', u32(0, chunkLengths.length), ...chunkLengths),
    box('stsz', u32(0, 0, sum(chunks.map(({ packets }) => packets))), sizes),
    box('stco', u32(0, offsets.length), table(offsets)),
  );
}

/** The header's own fields, with their bytes the other way round. */
function sampleDescription(header: Buffer): Buffer {
  const channels = header.readUInt8(9);
  const preSkip = header.readUInt16LE(10);
  const inputRate = header.readUInt32LE(12);
  const gain = header.readUInt16LE(16);
  const channelMapping = header.subarray(18);
  return box(
    'Opus',
    u16(0, 0, 0, 1),
    zeros(8),
    u16(channels, 16, 0, 0, TIMESCALE, 0),
    box('dOps', Buffer.of(0, channels), u16(preSkip), u32(inputRate), u16(gain), channelMapping),
  );
}

function box(type: string, ...fields: Uint8Array[]): Buffer {
  const size = BOX_HEADER_BYTES + sum(fields.map(({ length }) => length));
  return Buffer.concat([u32(size), ascii(type), ...fields], size);
}

function table(numbers: number[]): Buffer {
  const bytes = Buffer.alloc(numbers.length * 4);
  for (const [place, number] of numbers.entries()) bytes.writeUInt32BE(number, place * 4);
  return bytes;
}

function u32(...numbers: number[]): Buffer {
  return table(numbers);
}

function u16(...numbers: number[]): Buffer {
  return Buffer.from(numbers.flatMap((number) => [number >> 8, number & 0xff]));
}

function ascii(text: string): Buffer {
  return Buffer.from(text, 'ascii');
}

function zeros(count: number): Buffer {
  return Buffer.alloc(count);
}

function sum(numbers: number[]): number {
  return numbers.reduce((total, number) => total + number, 0);
}
