/**
 * The application's own schemes. Chromium knows none of them, so a request for one is led to the page server,
 * which asks the handler of the page's session. What Chromium refuses before it asks anybody (`fetch`, frames)
 * goes under a secure address that stands for the same place.
 */
import type { IncomingMessage } from 'node:http';
import { pipeline } from 'node:stream/promises';
import { isReady, requireReady } from '../application/refusals.ts';
import { answerRequests, pageServer } from './page-server.ts';

type Protocol = Pick<
  Electron.Protocol,
  'handle' | 'unhandle' | 'isProtocolHandled' | 'registerSchemesAsPrivileged'
>;
type Handler = Parameters<Protocol['handle']>[1];

const privileged = new Set<string>();
const handlers = new Map<string, Handler>();

type Finish = (answer: Response) => Response;

/** The schemes that one partition serves; `finish` has the last word on every answer. */
export function createProtocol(partition: string, finish: Finish): Protocol {
  return {
    registerSchemesAsPrivileged(schemes) {
      if (isReady())
        throw new Error('protocol.registerSchemesAsPrivileged should be called before app is ready');
      for (const { scheme } of schemes) privileged.add(scheme);
    },
    handle(scheme, handler) {
      requireReady('protocol.handle');
      handlers.set(`${partition}/${scheme}`, async (request) => finish(await handler(request)));
    },
    unhandle: (scheme) => void handlers.delete(`${partition}/${scheme}`),
    isProtocolHandled: (scheme) => handlers.has(`${partition}/${scheme}`),
  };
}

/** The schemes that pages may fetch from and frame. */
export function privilegedSchemes(): string[] {
  return [...privileged];
}

/** Which requests of a page are for the application's own schemes, as DevTools wants to hear it. */
export function schemePatterns(): string[] {
  return privilegedSchemes().flatMap((scheme) => [`${scheme}:*`, `https://*.${scheme}.localhost/*`]);
}

const SECURE_FORM = /^https:\/\/([^/]+)\.([^./]+)\.localhost\//;

/** The application's own address, whatever form Chromium needs it in. */
export function ownAddress(url: string): string {
  return url.replace(SECURE_FORM, '$2://$1/');
}

export function securedAddress(url: string): string {
  const [, scheme = '', host, path] = /^([\w-]+):\/\/([^/]+)(\/.*)$/.exec(url) ?? [];
  return privileged.has(scheme) ? `https://${host}.${scheme}.localhost${path}` : url;
}

/** Where a request for one of the schemes is answered; nothing for any other address. */
export async function schemeAnswer(url: string, partition: string): Promise<string | undefined> {
  const [, scheme = '', place] = /^([^:]+):\/\/(.*)$/.exec(ownAddress(url)) ?? [];
  if (!privileged.has(scheme)) return undefined;
  return `http://${await pageServer()}/scheme/${encodeURIComponent(partition)}/${scheme}/${place}`;
}

/** A page's policy names the schemes; their secure forms must pass it too. */
export function admitSecureForms(policy: string): string {
  return privilegedSchemes().reduce(
    (text, scheme) =>
      text.replace(new RegExp(`${scheme}:(?!//)`, 'g'), `${scheme}: https://*.${scheme}.localhost`),
    policy,
  );
}

/** Among the headers of a request for a document: no script can keep it from opening windows, so a policy must. */
export const NO_WINDOWS = 'x-opens-no-windows';
const ALL_BUT_WINDOWS = 'sandbox allow-same-origin allow-scripts allow-forms allow-downloads';

answerRequests('scheme', async (request, response, path) => {
  const [, partition = '', scheme = '', place = ''] = /^\/([^/]*)\/([^/]+)\/(.*)$/.exec(path) ?? [];
  const handler = handlers.get(`${decodeURIComponent(partition)}/${scheme}`);
  const { status, headers, body } = handler
    ? await handler(requestOf(request, `${scheme}://${place}`))
    : new Response(null, { status: 404 });
  const policies = [headers.get('content-security-policy'), request.headers[NO_WINDOWS] && ALL_BUT_WINDOWS];
  const policy = policies.filter(Boolean).join(', ');
  response.writeHead(status, {
    ...Object.fromEntries(headers),
    ...(policy && { 'content-security-policy': admitSecureForms(policy) }),
  });
  // A player drops an answer as soon as it knows enough, which is no failure.
  await pipeline(body ? piecesOf(body) : [], response).catch(() => {});
});

function requestOf({ method, headers }: IncomingMessage, url: string): Request {
  const given = Object.entries(headers).map(([name, value]): [string, string] => [name, String(value)]);
  return new Request(url, { method, headers: given });
}

async function* piecesOf(body: ReadableStream<Uint8Array>): AsyncGenerator<Uint8Array> {
  const reader = body.getReader();
  try {
    for (let piece = await reader.read(); !piece.done; piece = await reader.read()) yield piece.value;
  } finally {
    await reader.cancel();
  }
}
