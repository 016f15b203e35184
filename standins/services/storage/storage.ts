/**
 * Where the bytes of files are. It takes signed addresses only, and nobody may show a session token here: it would
 * reach a service that must not have it.
 */
import type { Now } from '../../../main/base/schedule.ts';
import type { BackEnd } from '../back-end/back-end.ts';
import { noteWritten } from '../back-end/library/files.ts';
import { rowWith } from '../back-end/rows.ts';
import { createRouter, Refusal, type Router } from '../server/router.ts';
import { type Contents, outputContent } from './contents.ts';
import { listenTo } from './listening.ts';
import { quietAudio } from './quiet-audio.ts';
import { isSigned } from './signed-addresses.ts';

export interface StorageDeps {
  contents: Contents;
  visit: BackEnd['visit'];
  now: Now;
}

/**
 * A refusal is answered with its status alone; the reason given to Refusal doesn't reach the
 * caller.
 */
export function createStorage({ contents, visit, now }: StorageDeps): Router {
  const router = createRouter((status) => new Response(null, { status }));

  // The parts in "signed" must come in the order in which the address was signed, because they are
  // joined before hashing. The header is tested first, so a valid address with a session token
  // still gets 400.
  function requireSigned(request: Request, signedWith = '', expires = '', ...signed: string[]): void {
    if (request.headers.has('authorization')) throw new Refusal(400, 'unexpected_token');
    if (!isSigned(signedWith, expires, now(), ...signed)) throw new Refusal(403, 'address_expired');
  }

  function requireAddress(request: Request): void {
    const { pathname, searchParams } = new URL(request.url);
    const { signature, expires } = Object.fromEntries(searchParams);
    // The method is signed along with the path, so an address made for reading can't be used to
    // write, nor for another person's file.
    requireSigned(request, signature, expires, request.method, pathname);
  }

  router.route('GET', '/files/{personId}/{fileId}', (request, parameter) => {
    requireAddress(request);
    const fileId = parameter('fileId');
    const { durationMillis } = visit(parameter('personId'), ({ account }) =>
      rowWith(account.files, fileId),
    ).metadata;
    // Nobody has kept the sound of the recordings that an account begins with.
    const sound = typeof durationMillis === 'number' ? quietAudio(durationMillis) : undefined;
    // Kept bytes win over the made-up sound. A recording of 60,000 ms without bytes becomes 44 +
    // 240,000 = 240,044 bytes of silence. With neither, partOf answers 404.
    return partOf(contents.read(fileId) ?? sound, request);
  });

  router.route('PUT', '/files/{personId}/{fileId}', async (request, parameter) => {
    requireAddress(request);
    const bytes = new Uint8Array(await request.arrayBuffer());
    // Awaited before the rest, so what was heard is already kept when the record is told of the
    // bytes. The type must match exactly: with parameters after it, the file is stored but not
    // listened to.
    if (request.headers.get('content-type') === 'audio/mp4')
      await listenTo(contents, parameter('fileId'), bytes);
    contents.write(parameter('fileId'), bytes);
    visit(parameter('personId'), (asked) => noteWritten(asked, parameter('fileId'), bytes.length));
    return new Response();
  });

  router.route('GET', '/outputs/content/{grant}/{path+}', (request, parameter) => {
    // The grant is person, expiry and signature with dots between, so a person id must not contain
    // a dot.
    const [personId = '', expires, signedWith] = parameter('grant').split('.');
    // The path isn't part of what was signed: one grant opens all outputs of that person until it
    // expires.
    requireSigned(request, signedWith, expires, 'outputs', personId);
    return partOf(contents.read(outputContent(personId, parameter('path+'))), request);
  });

  return router;
}

function partOf(bytes: Buffer | undefined, request: Request): Response {
  if (!bytes) throw new Refusal(404, 'no_such_object');
  // Takes a single range that names its start. Other forms, such as "bytes=-500", count as no
  // range and get the whole file with status 200.
  const [, from, to] = /^bytes=(\d+)-(\d*)$/.exec(request.headers.get('range') ?? '') ?? [];
  if (from === undefined || bytes.length === 0) return new Response(new Uint8Array(bytes));
  const start = Number(from);
  // The end is inclusive and is cut to the last byte. Of 10 bytes, "bytes=4-" and "bytes=4-99"
  // both give 4 to 9, which is six bytes.
  const end = Math.min(to ? Number(to) : bytes.length - 1, bytes.length - 1);
  // For instance "bytes=10-" of 10 bytes: the start is 10 and the last place is 9.
  if (start > end) {
    return new Response(null, { status: 416, headers: { 'content-range': `bytes */${bytes.length}` } });
  }
  return new Response(new Uint8Array(bytes.subarray(start, end + 1)), {
    status: 206,
    headers: { 'content-range': `bytes ${start}-${end}/${bytes.length}` },
  });
}
