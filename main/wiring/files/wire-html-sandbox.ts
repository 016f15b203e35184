/** The views in which HTML files are shown over a main window, and what they are served. */
import { randomBytes } from 'node:crypto';
import { session, View, WebContentsView } from 'electron';
import type { Outputs } from '../../files/outputs/outputs.ts';
import { createHtmlSandbox, type HtmlSandbox } from '../../files/sandbox/html-sandbox.ts';
import { applySandboxPolicy, SANDBOX_PARTITION } from '../../files/sandbox/sandbox-policy.ts';
import { HTML_TYPE } from '../../files/scheme/content-types.ts';
import { fileResponse } from '../../files/scheme/file-response.ts';
import type { FilesService } from '../../files/service/files-service.ts';
import type { MainWindows } from '../shell/wire-windows.ts';

export interface HtmlSandboxSurroundings {
  files: Pick<FilesService, 'source'>;
  outputs: Pick<Outputs, 'source' | 'beside'>;
  windowOf: MainWindows['windowOf'];
}

export function wireHtmlSandbox({ files, outputs, windowOf }: HtmlSandboxSurroundings): HtmlSandbox {
  return createHtmlSandbox<WebContentsView, View>({
    createView: (webPreferences) => new WebContentsView({ webPreferences }),
    createViewport: () => new View(),
    attach: (windowId, viewport) => windowOf(windowId)?.native.contentView.addChildView(viewport),
    detach: (windowId, viewport) => windowOf(windowId)?.native.contentView.removeChildView(viewport),
    source: (source) =>
      source.kind === 'output'
        ? outputs.source(source.sessionId, source.outputId)
        : files.source(source.fileId),
    respond: (path, policy) => fileResponse({ path, contentType: HTML_TYPE, policy }),
    async neighbor(source, path) {
      if (source.kind !== 'output') return undefined;
      const found = await outputs.beside(source.sessionId, source.outputId, path);
      return found && fileResponse({ path: found.real, contentType: found.type });
    },
    newToken: () => randomBytes(16).toString('hex'),
    secureSession: (content) => applySandboxPolicy(session.fromPartition(SANDBOX_PARTITION), content),
  });
}
