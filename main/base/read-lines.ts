/** Far more than any helper has to say at once, and little enough to hold for one that never ends its line. */
export const LONGEST_LINE_BYTES = 4 * 1024 * 1024;

const LINE_FEED = 0x0a;

interface LineOptions {
  longest?: number;
  /** Told once for each line that was passed over. */
  tooLong?: () => void;
}

/** Hands on each line that another program writes, without its end. One that is too long is passed over. */
export function readLines(
  stream: NodeJS.ReadableStream,
  listener: (line: string) => void,
  { longest = LONGEST_LINE_BYTES, tooLong }: LineOptions = {},
): void {
  let pieces: Buffer[] = [];
  let length = 0;

  function keep(piece: Buffer): void {
    length += piece.length;
    if (length <= longest) pieces.push(piece);
    else pieces = [];
  }

  function endLine(): void {
    const whole = pieces.length === 1 ? pieces[0] : Buffer.concat(pieces);
    const line = length > longest ? undefined : whole?.toString('utf8');
    pieces = [];
    length = 0;
    if (line === undefined) tooLong?.();
    else listener(line.endsWith('\r') ? line.slice(0, -1) : line);
  }

  stream.on('data', (chunk: Buffer) => {
    let start = 0;
    for (let end = chunk.indexOf(LINE_FEED); end >= 0; end = chunk.indexOf(LINE_FEED, start)) {
      keep(chunk.subarray(start, end));
      start = end + 1;
      endLine();
    }
    if (start < chunk.length) keep(chunk.subarray(start));
  });
  stream.on('end', () => {
    if (length > 0) endLine();
  });
}
