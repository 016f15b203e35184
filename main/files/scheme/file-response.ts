/** A file on disk as the answer to a page's request. It is read as the page takes it, and no further. */
import { type FileHandle, open, stat } from 'node:fs/promises';
import type { Drawing } from '../drawings/svg-drawer.ts';
import { type ByteRange, parseRange } from './byte-range.ts';
import { SVG_TYPE } from './content-types.ts';

export const CORS = {
  'Access-Control-Allow-Origin': '*',
  'Access-Control-Allow-Headers': 'Range',
  'Access-Control-Allow-Methods': 'GET, HEAD',
  'Access-Control-Expose-Headers': 'Content-Range, Content-Length, Accept-Ranges',
};

const POLICY = "sandbox; default-src 'none'; style-src 'unsafe-inline'; img-src data:; font-src data:";
const PIECE_BYTES = 256 * 1024;

export interface FileRequest {
  path: string;
  contentType: string;
  /** The request's Range header. */
  range?: string | null;
  /** What the file may do where a frame shows it. */
  policy?: string;
}

export async function fileResponse({ path, contentType, range, policy = POLICY }: FileRequest) {
  const { size } = await stat(path);
  const headers = headersOf(contentType, policy);
  headers.set('Accept-Ranges', 'bytes');

  const asked = parseRange(range ?? '', size);
  if (asked === 'unsatisfiable') {
    headers.set('Content-Range', `bytes */${size}`);
    return new Response(null, { status: 416, headers });
  }
  const sent = asked === 'whole' ? { first: 0, last: size - 1 } : asked;
  headers.set('Content-Length', String(sent.last - sent.first + 1));
  if (asked !== 'whole') headers.set('Content-Range', `bytes ${sent.first}-${sent.last}/${size}`);
  return new Response(size === 0 ? null : bytesOf(path, sent), {
    status: asked === 'whole' ? 200 : 206,
    headers,
  });
}

/** The finished picture, in the place and the size of the one that was drawn. */
export function drawingResponse({ png, width, height, fills }: Drawing): Response {
  const size = fills ? '' : ` width="${width}" height="${height}"`;
  const picture = `<image width="${width}" height="${height}" href="data:image/png;base64,${png.toString('base64')}"/>`;
  const around = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}"${size}>${picture}</svg>`;
  return new Response(around, { headers: headersOf(SVG_TYPE, POLICY) });
}

/** A frame runs the scripts of more than HTML. The display of PDFs works under no such policy, and runs none. */
function headersOf(contentType: string, policy: string): Headers {
  const headers = new Headers({
    'Content-Type': contentType,
    'X-Content-Type-Options': 'nosniff',
    'Cache-Control': 'no-cache',
    ...CORS,
  });
  if (contentType !== 'application/pdf') headers.set('Content-Security-Policy', policy);
  return headers;
}

export function notFound(): Response {
  return new Response(null, { status: 404 });
}

/** The file is opened by the first read: an answer that nobody reads holds nothing. */
function bytesOf(path: string, { first, last }: ByteRange): ReadableStream<Uint8Array> {
  let opening: Promise<FileHandle> | undefined;
  let position = first;
  const close = () => opening?.then((file) => file.close()).catch(() => undefined);

  async function nextPiece(): Promise<Uint8Array> {
    opening ??= open(path);
    const piece = Buffer.allocUnsafeSlow(Math.min(PIECE_BYTES, last + 1 - position));
    const { bytesRead } = await (await opening).read(piece, 0, piece.length, position);
    if (bytesRead === 0) throw new Error('The file became shorter while it was read.');
    position += bytesRead;
    return piece.subarray(0, bytesRead);
  }

  return new ReadableStream(
    {
      async pull(controller) {
        try {
          controller.enqueue(await nextPiece());
          if (position <= last) return;
          await close();
          controller.close();
        } catch (failure) {
          await close();
          throw failure;
        }
      },
      cancel: close,
    },
    { highWaterMark: 0 },
  );
}
