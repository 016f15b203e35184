/**
 * How the main windows read files: never by a path, only by the id of something that the core has handed out.
 * Whatever can't be served is the same empty 404, so that a page learns nothing by asking.
 */
import { readFile, stat } from 'node:fs/promises';
import type { Protocol } from 'electron';
import type { CachedFile } from '../cache/cached-file.ts';
import { type DrawSvg, MAX_SVG_BYTES } from '../drawings/svg-drawer.ts';
import { contentTypeFor, SVG_TYPE } from './content-types.ts';
import { FILE_SCHEME, readAddress } from './file-address.ts';
import { CORS, drawingResponse, fileResponse, notFound } from './file-response.ts';

/** Nothing: the id is not known here, and another may be asked. False: it is, and this must not be served. */
export type FileLookup = (id: string, path: string) => Promise<CachedFile | undefined | false>;

/** The platform takes this only before it is ready. */
export function registerFileScheme(protocol: Pick<Protocol, 'registerSchemesAsPrivileged'>): void {
  const privileges = { standard: true, secure: true, supportFetchAPI: true, corsEnabled: true, stream: true };
  protocol.registerSchemesAsPrivileged([{ scheme: FILE_SCHEME, privileges }]);
}

export function createFileProtocolHandler(
  lookup: FileLookup,
  drawSvg: DrawSvg,
): (request: Request) => Promise<Response> {
  async function answer({ method, url, headers }: Request): Promise<Response> {
    if (method === 'OPTIONS') return new Response(null, { status: 204, headers: CORS });
    const address = method === 'GET' || method === 'HEAD' ? readAddress(url) : undefined;
    const file = address && (await lookup(address.id, address.path));
    if (!file) return notFound();
    const contentType = contentTypeFor(file.name, file.mimeType);
    const response =
      contentType === SVG_TYPE
        ? await drawn(file.path)
        : await fileResponse({ path: file.path, contentType, range: headers.get('Range') });
    return method === 'HEAD' ? new Response(null, response) : response;
  }

  async function drawn(path: string): Promise<Response> {
    const { size } = await stat(path);
    const drawing = size <= MAX_SVG_BYTES ? await drawSvg(await readFile(path)) : undefined;
    return drawing ? drawingResponse(drawing) : notFound();
  }

  return (request) => answer(request).catch(notFound);
}
