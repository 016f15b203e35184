/**
 * Pages as windows. Where nobody looks on, a page of the right size is enough. A person sees each in a window like
 * an application's own, without tabs or address, which only a page can open: the desktop does.
 */
import { applicationEvents } from '../application/events.ts';
import { browser, type Page } from '../browser/browser.ts';
import { inPassing } from '../browser/devtools.ts';
import { shown } from '../computer/platform.ts';
import { pageServer } from '../pages/page-server.ts';

/** Where a window stands on the screen, and whether it is to be seen. */
export interface Place extends Electron.Rectangle {
  shown: boolean;
}

interface Screen {
  open: (place: Place, browserContextId?: string) => Promise<Page>;
  place: (page: Page, place: Place) => void;
  raise: (page: Page) => void;
}

async function openBlankPage(options: { newWindow?: boolean; hidden?: boolean; browserContextId?: string }) {
  const { devtools, pageOf } = browser();
  const { targetId } = await devtools.send('Target.createTarget', { url: 'about:blank', ...options });
  return pageOf(targetId);
}

let firstPageIsTaken = false;

const unseen: Screen = {
  async open(place, browserContextId) {
    const takesFirst = !browserContextId && !firstPageIsTaken;
    firstPageIsTaken ||= takesFirst;
    const page = await (takesFirst
      ? browser().firstPage
      : openBlankPage({ newWindow: true, browserContextId }));
    unseen.place(page, place);
    return page;
  },
  place({ devtools }, { width, height }) {
    const size = { width, height, deviceScaleFactor: 0, mobile: false };
    inPassing(devtools.send('Emulation.setDeviceMetricsOverride', size));
  },
  raise() {},
};

let desktop: Promise<Page> | undefined;

async function openDesktop(): Promise<Page> {
  const page = await browser().firstPage;
  inPassing(page.devtools.send('Page.navigate', { url: `http://${await pageServer()}/desktop` }));
  page.devtools.once('close', () => applicationEvents.emit('desktop-closed'));
  return page;
}

/** Brings what waits for a person there before their eyes. */
export function showDesktop(): void {
  void desktop?.then(({ devtools }) => inPassing(devtools.send('Page.bringToFront')));
}

const seen: Screen = {
  open(place, browserContextId) {
    if (browserContextId) return openBlankPage({ hidden: true, browserContextId });
    const opened = lastOpened.then(() => openFromDesktop(place));
    lastOpened = opened.catch(() => {});
    return opened;
  },
  place: (page, place) => inPassing(moveWindow(page, place)),
  raise: ({ devtools }) => inPassing(devtools.send('Page.bringToFront')),
};

/** One after the other, since a new window is known by nothing but its being new. */
let lastOpened: Promise<unknown> = Promise.resolve();

async function openFromDesktop({ x, y, width, height }: Place): Promise<Page> {
  desktop ??= openDesktop();
  const { devtools } = await desktop;
  const opened = new Promise<string>((resolve) => {
    devtools.once('Target.targetCreated', ({ targetInfo }) => resolve(targetInfo.targetId));
  });
  const features = `popup,noopener,left=${x},top=${y},width=${width},height=${height}`;
  await devtools.send('Runtime.evaluate', {
    expression: `open('about:blank', '_blank', '${features}')`,
    userGesture: true,
  });
  return browser().pageOf(await opened);
}

/** Where the application last put its windows. A person may have moved them since, and they stay there. */
const put = new WeakMap<Page, string>();

/** A window is there as soon as it has a page. One that the application hides later on is minimized. */
async function moveWindow(page: Page, { shown: isShown, ...place }: Place): Promise<void> {
  const { devtools } = browser();
  const { windowId } = await devtools.send('Browser.getWindowForTarget', { targetId: page.targetId });
  const windowState = isShown || !put.has(page) ? 'normal' : 'minimized';
  await devtools.send('Browser.setWindowBounds', { windowId, bounds: { windowState } });
  const { x: left, y: top, width, height } = place;
  if (windowState === 'minimized' || put.get(page) === JSON.stringify(place)) return;
  put.set(page, JSON.stringify(place));
  await devtools.send('Browser.setWindowBounds', { windowId, bounds: { left, top, width, height } });
}

/** What leaves the application is shown as in any browser. */
export const openBrowserPage = () => openBlankPage({ newWindow: true });

export const { open: openWindow, place: placeWindow, raise: raiseWindow } = shown ? seen : unseen;
