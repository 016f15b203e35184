/**
 * HTML files inside a main window, but never inside its page: each is a view of its own, laid over the area that the
 * page keeps free. Nothing of the page can lie over such a view, so while a menu or a sheet covers the area the view
 * is hidden and the page shows a picture of it. There is none of a page that has loaded while it was hidden, so one that
 * is covered from the first loads beyond the window's edge.
 *
 * Pages go on placing while a file comes down or a picture is taken. After every wait, the latest word holds.
 */

import { t } from '../../../catalogs/app-language.ts';
import type { FrameAnswer, FrameRequest, HtmlSource } from '../html-frame.ts';
import type { LocalCopy } from '../service/files-service.ts';
import { createSandboxDocuments, type SandboxDocumentsDeps } from './sandbox-documents.ts';
import { SANDBOX_WEB_PREFERENCES, type SandboxContent } from './sandbox-policy.ts';
import type { SandboxPage, SandboxView, SandboxViewport } from './sandbox-views.ts';

const MAX_HTML_BYTES = 10 * 1024 * 1024;
const SNAPSHOT_QUALITY = 80;

/** The page shows the message as it is. */
export class SandboxError extends Error {
  override name = 'SandboxError';
}

export interface HtmlSandboxDeps<View, Viewport> extends SandboxDocumentsDeps {
  createView: (preferences: typeof SANDBOX_WEB_PREFERENCES) => View;
  createViewport: () => Viewport;
  attach: (windowId: number, viewport: Viewport) => void;
  detach: (windowId: number, viewport: Viewport) => void;
  source: (source: HtmlSource) => Promise<LocalCopy & { place?: string }>;
  /** Puts the views' session under its policy. Called once, before the first view is made. */
  secureSession: (content: SandboxContent) => void;
}

export interface HtmlSandbox {
  /** No request takes every frame of the window away. */
  place: (windowId: number, request: FrameRequest | null) => Promise<FrameAnswer>;
  closeWindow: (windowId: number) => void;
  closeAll: () => void;
}

export function createHtmlSandbox<View extends SandboxView, Viewport extends SandboxViewport<View>>(
  deps: HtmlSandboxDeps<View, Viewport>,
): HtmlSandbox {
  interface Frame {
    key: string;
    windowId: number;
    request: FrameRequest;
    /** Until its page is there. */
    loading?: Promise<void>;
    shown?: { view: View; viewport: Viewport; page: SandboxPage; pageId: number };
    /** It loads, or waits for its picture, beyond the window's edge. */
    isAside?: boolean;
    /** For as long as something lies over it. Another thing later is another covering, with a picture of its own. */
    covering?: symbol;
  }

  const frames = new Map<string, Frame>();
  const documents = createSandboxDocuments(deps);
  let isSecured = false;
  const isLive = (frame: Frame) => frames.get(frame.key) === frame;

  async function place(windowId: number, request: FrameRequest | null): Promise<FrameAnswer> {
    if (!request) {
      closeWindow(windowId);
      return {};
    }
    const key = identityOf(windowId, request);
    const known = frames.get(key);
    if (!request.bounds) {
      if (known) remove(known);
      return {};
    }
    const frame: Frame = known ?? { key, windowId, request };
    frame.request = request;
    if (known) layOut(frame);
    else frame.loading = open(frame);
    await frame.loading;
    return frame.request === request ? cover(frame) : {};
  }

  async function open(frame: Frame): Promise<void> {
    frames.set(frame.key, frame);
    try {
      const { path, name, size, place: page = name } = await deps.source(frame.request.source);
      if (!isLive(frame)) return;
      if (size > MAX_HTML_BYTES) throw new SandboxError(t('files.page.too-large'));
      await show(frame, path, page);
      frame.loading = undefined;
    } catch (failure) {
      // Taking a frame away ends its loading, which is no failure to anybody.
      if (frame.shown && !isLive(frame)) return;
      remove(frame);
      throw failure;
    }
  }

  function show(frame: Frame, path: string, place: string): Promise<void> {
    if (!isSecured) deps.secureSession(documents);
    isSecured = true;
    const view = deps.createView(SANDBOX_WEB_PREFERENCES);
    const viewport = deps.createViewport();
    const page = view.webContents;
    frame.shown = { view, viewport, page, pageId: page.id };
    const address = documents.keep(page.id, { source: frame.request.source, path, page: place });
    page.on('will-navigate', (event) => event.preventDefault());
    page.on('will-redirect', (event) => event.preventDefault());
    page.setWindowOpenHandler(() => ({ action: 'deny' }));
    viewport.addChildView(view);
    layOut(frame);
    deps.attach(frame.windowId, viewport);
    return page.loadURL(address);
  }

  function layOut(frame: Frame): void {
    const { shown, request } = frame;
    const { bounds, contentBounds, covered } = request;
    if (!shown || !bounds) return;
    if (!covered) frame.isAside = false;
    else if (frame.loading) frame.isAside = true;
    // Wholly outside it might count as hidden.
    shown.viewport.setBounds(frame.isAside ? { ...bounds, x: 1 - bounds.width } : bounds);
    shown.view.setBounds(contentBounds ?? { ...bounds, x: 0, y: 0 });
  }

  async function cover(frame: Frame): Promise<FrameAnswer> {
    if (!frame.request.covered) {
      if (frame.covering) frame.shown?.viewport.setVisible(true);
      frame.covering = undefined;
      return {};
    }
    if (!frame.shown || frame.covering || !isLive(frame)) return {};
    const covering = Symbol('covering');
    frame.covering = covering;
    const picture = await pictureOf(frame.shown.page);
    if (!isLive(frame) || frame.covering !== covering) return {};
    frame.shown.viewport.setVisible(false);
    frame.isAside = false;
    layOut(frame);
    return picture;
  }

  async function pictureOf(page: SandboxPage): Promise<FrameAnswer> {
    const picture = await page.capturePage().catch(() => undefined);
    if (!picture || picture.isEmpty()) return {};
    return { snapshot: `data:image/jpeg;base64,${picture.toJPEG(SNAPSHOT_QUALITY).toString('base64')}` };
  }

  function remove(frame: Frame): void {
    if (!isLive(frame)) return;
    frames.delete(frame.key);
    if (!frame.shown) return;
    const { viewport, page, pageId } = frame.shown;
    deps.detach(frame.windowId, viewport);
    documents.forget(pageId);
    if (!page.isDestroyed()) page.close();
  }

  function closeWindow(windowId: number): void {
    for (const frame of frames.values()) if (frame.windowId === windowId) remove(frame);
  }

  return { place, closeWindow, closeAll: () => frames.forEach(remove) };
}

function identityOf(windowId: number, { source, frameId }: FrameRequest): string {
  const ids = source.kind === 'file' ? [source.fileId] : [source.sessionId, source.outputId];
  return JSON.stringify([windowId, source.kind, ...ids, frameId]);
}
