/** Archives byte by byte, to hold what no program would write. */
export interface WrittenEntry {
  name: string | Uint8Array;
  content?: Uint8Array<ArrayBuffer>;
  /** What the directory says instead of the truth. */
  size?: number;
  /** Deflated, as `content` then is. */
  isDeflated?: boolean;
  /** In the form of DOS. */
  date?: number;
  isUtf8?: boolean;
}

interface WrittenZip {
  comment?: number;
  isZip64?: boolean;
}

export function zipOf(
  entries: readonly WrittenEntry[],
  { comment = 0, isZip64 = false }: WrittenZip = {},
): Uint8Array<ArrayBuffer> {
  const parts: Uint8Array[] = [];
  const directory: Uint8Array[] = [];
  let offset = 0;
  for (const entry of entries) {
    const { content = new Uint8Array(), date = (46 << 9) | (5 << 5) | 2, isDeflated, isUtf8 } = entry;
    const name = typeof entry.name === 'string' ? new TextEncoder().encode(entry.name) : entry.name;
    const size = entry.size ?? content.length;
    const common = [
      ...[2, 20, 2, isUtf8 ? 0x0800 : 0, 2, isDeflated ? 8 : 0, 2, 0, 2, date],
      ...[4, 0, 4, content.length, 4, size, 2, name.length, 2, 0],
    ];
    const local = [fields(4, 0x04034b50, ...common), name, content];
    directory.push(fields(4, 0x02014b50, 2, 20, ...common, 2, 0, 2, 0, 2, 0, 4, 0, 4, offset), name);
    parts.push(...local);
    offset += lengthOf(local);
  }
  const size = lengthOf(directory);
  const count = entries.length;
  const large = isZip64
    ? [
        fields(4, 0x06064b50, 8, 44, 2, 45, 2, 45, 4, 0, 4, 0, 8, count, 8, count, 8, size, 8, offset),
        fields(4, 0x07064b50, 4, 0, 8, offset + size, 4, 1),
      ]
    : [];
  const known = isZip64
    ? [2, 0xffff, 2, 0xffff, 4, 0xffffffff, 4, 0xffffffff]
    : [2, count, 2, count, 4, size, 4, offset];
  const end = fields(4, 0x06054b50, 2, 0, 2, 0, ...known, 2, comment);
  return joined([...parts, ...directory, ...large, end, new Uint8Array(comment)]);
}

/** Numbers in pairs: how many bytes each takes, and its value. */
function fields(...pairs: number[]): Uint8Array {
  const bytes: number[] = [];
  for (let at = 0; at < pairs.length; at += 2) {
    let value = pairs[at + 1] ?? 0;
    for (let byte = 0; byte < (pairs[at] ?? 0); byte++) {
      bytes.push(value % 256);
      value = Math.floor(value / 256);
    }
  }
  return Uint8Array.from(bytes);
}

function joined(parts: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  const whole = new Uint8Array(lengthOf(parts));
  let at = 0;
  for (const part of parts) {
    whole.set(part, at);
    at += part.length;
  }
  return whole;
}

function lengthOf(parts: readonly Uint8Array[]): number {
  return parts.reduce((sum, { length }) => sum + length, 0);
}

export async function deflated(content: Uint8Array<ArrayBuffer>): Promise<Uint8Array<ArrayBuffer>> {
  const packed = new Blob([content]).stream().pipeThrough(new CompressionStream('deflate-raw'));
  return new Uint8Array(await new Response(packed).arrayBuffer());
}
