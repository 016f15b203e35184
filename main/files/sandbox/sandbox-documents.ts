/** The documents on show. Each lies under a token that only its own view knows, and goes with that view. */
import type { HtmlSource } from '../html-frame.ts';
import { encodePath, FILE_SCHEME, readAddress } from '../scheme/file-address.ts';
import { notFound } from '../scheme/file-response.ts';
import { SANDBOX_CSP, type SandboxContent } from './sandbox-policy.ts';

const FRAME_ORIGIN = `${FILE_SCHEME}://output-html/`;

export interface SandboxDocument {
  source: HtmlSource;
  /** Where it lies on this computer. */
  path: string;
  /** Where it lies among the files that it may refer to. */
  page: string;
}

export interface SandboxDocumentsDeps {
  respond: (path: string, policy: string) => Promise<Response>;
  neighbor: (source: HtmlSource, path: string) => Promise<Response | undefined>;
  newToken: () => string;
}

export interface SandboxDocuments extends SandboxContent {
  /** Answers the address for the view with this page to load. */
  keep: (pageId: number, document: SandboxDocument) => string;
  forget: (pageId: number) => void;
}

export function createSandboxDocuments({
  respond,
  neighbor,
  newToken,
}: SandboxDocumentsDeps): SandboxDocuments {
  const documents = new Map<string, SandboxDocument>();
  const tokens = new Map<number, string>();
  const baseOf = (token: string) => `${FRAME_ORIGIN}${token}/`;

  async function find(url: string): Promise<Response | undefined> {
    const address = readAddress(url);
    const document = address && documents.get(address.id);
    if (!address || !document) return undefined;
    return address.path === document.page
      ? respond(document.path, SANDBOX_CSP)
      : neighbor(document.source, address.path);
  }

  return {
    keep(pageId, document) {
      const token = newToken();
      documents.set(token, document);
      tokens.set(pageId, token);
      return baseOf(token) + encodePath(document.page);
    },
    forget(pageId) {
      documents.delete(tokens.get(pageId) ?? '');
      tokens.delete(pageId);
    },
    baseOf(pageId) {
      const token = tokens.get(pageId);
      return token && baseOf(token);
    },
    serve: async ({ url }) => (await find(url).catch(() => undefined)) ?? notFound(),
  };
}
