/**
 * The requests of a page that Chromium can't answer by itself: for the application's own schemes, for its
 * services, which stand-ins answer here, and for documents, which the application may refuse or add headers to.
 */
import { readFile } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';
import { standInAddress } from '../../services/addresses.ts';
import type { Page } from '../browser/browser.ts';
import { inPassing } from '../browser/devtools.ts';
import { admitSecureForms, ownAddress, schemeAnswer, schemePatterns } from './schemes.ts';

interface Paused {
  requestId: string;
  request: { url: string; headers: Record<string, string> };
  resourceType: string;
  frameId: string;
  /** The request whose answer led here. */
  redirectedRequestId?: string;
}

export interface RequestRules {
  partition: string;
  /** No document is answered before that. */
  ready?: Promise<unknown>;
  /** What the page's next document is asked for with; nothing keeps the page where it is. */
  headersOfDocument: (url: string, isRedirect: boolean) => Record<string, string> | undefined;
  /** Asked for every request where the application filters them. */
  mayRequest?: (url: string) => boolean;
}

export async function leadRequests({ devtools, targetId }: Page, rules: RequestRules): Promise<void> {
  devtools.on('Fetch.requestPaused', (paused) => inPassing(lead(paused)));

  async function lead(paused: Paused): Promise<void> {
    const { requestId, request, resourceType, frameId, redirectedRequestId } = paused;
    const { url } = request;
    const isOwnDocument = resourceType === 'Document' && frameId === targetId;
    if (isOwnDocument) await rules.ready;
    const added = isOwnDocument ? rules.headersOfDocument(url, redirectedRequestId !== undefined) : {};
    if (!added || rules.mayRequest?.(ownAddress(url)) === false) {
      await devtools.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
    } else if (resourceType === 'Document' && url.startsWith('file:')) {
      await devtools.send('Fetch.fulfillRequest', { requestId, ...(await documentFrom(url)) });
    } else {
      const answeredAt = (await schemeAnswer(url, rules.partition)) ?? standInAddress(url);
      await devtools.send('Fetch.continueRequest', {
        requestId,
        url: answeredAt === url ? undefined : answeredAt,
        headers: Object.entries({ ...request.headers, ...added }).map(([name, value]) => ({ name, value })),
      });
    }
  }

  const addresses = ['https://*.noriva.example/*', ...schemePatterns()];
  await devtools.send('Fetch.enable', {
    patterns: [
      rules.mayRequest ? {} : { resourceType: 'Document' },
      ...addresses.map((urlPattern) => ({ urlPattern })),
    ],
  });
}

async function documentFrom(url: string) {
  const html = admitSecureForms(await readFile(fileURLToPath(url), 'utf8'));
  return {
    responseCode: 200,
    responseHeaders: [{ name: 'content-type', value: 'text/html; charset=utf-8' }],
    body: Buffer.from(html).toString('base64'),
  };
}
