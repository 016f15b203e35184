/**
 * Pages as windows. Where nobody looks on, a page of the right size is enough. A person sees each in a window like
 * an application's own, without tabs or address, which only a page can open: the desktop does.
 */
import { applicationEvents } from '../application/events.ts';
import { browser, type Page } from '../browser/browser.ts';
import { inPassing } from '../browser/devtools.ts';
import { shown } from '../computer/platform.ts';
import { screen } from '../computer/screen.ts';
import { changeSystem } from '../computer/system.ts';
import { pageServer } from '../pages/page-server.ts';
import { type FloatingWindow, setAfloat } from './floating.ts';

/** Where a window stands on the screen, and whether it is to be seen. */
export interface Place extends Electron.Rectangle {
  shown: boolean;
  /** It has no frame, and lies over the others. */
  floats?: boolean;
  focused?: boolean;
  /** It is a view, and is seen only as a picture in the page of its window. */
  pictured?: boolean;
}

interface Screen {
  open: (place: Place, browserContextId?: string) => Promise<Page>;
  place: (page: Page, place: Place) => void;
  raise: (page: Page) => void;
  blur: (page: Page) => void;
}

interface BlankPage {
  newWindow?: boolean;
  background?: boolean;
  windowState?: 'minimized';
  hidden?: boolean;
  browserContextId?: string;
}

async function openBlankPage(options: BlankPage) {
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
  raise(page) {
    inTurn(page, async () => {
      const identifier = withoutFocus.get(page);
      if (identifier === undefined) return;
      withoutFocus.delete(page);
      await page.devtools.send('Page.removeScriptToEvaluateOnNewDocument', { identifier });
      const expression = "delete document.hasFocus; dispatchEvent(new Event('focus'))";
      await page.devtools.send('Runtime.evaluate', { expression });
    });
  },
  blur(page) {
    inTurn(page, async () => {
      if (withoutFocus.has(page)) return;
      const script = { source: 'document.hasFocus = () => false', runImmediately: true };
      const { identifier } = await page.devtools.send('Page.addScriptToEvaluateOnNewDocument', script);
      withoutFocus.set(page, identifier);
    });
  },
};

/** Where nobody looks on, Chromium tells every page that it has the focus. A script tells these otherwise. */
const withoutFocus = new WeakMap<Page, string>();

let desktop: Promise<Page> | undefined;

async function openDesktop(): Promise<Page> {
  const page = await browser().firstPage;
  await measureScreen(page);
  inPassing(page.devtools.send('Page.navigate', { url: `http://${await pageServer()}/desktop` }));
  page.devtools.once('close', () => applicationEvents.emit('desktop-closed'));
  return page;
}

/** What stands at an edge of the display has to stand at that of the person's screen. */
async function measureScreen({ devtools }: Page): Promise<void> {
  const { result } = await devtools.send('Runtime.evaluate', {
    expression:
      '({ x: screen.availLeft, y: screen.availTop, width: screen.availWidth, height: screen.availHeight })',
    returnByValue: true,
  });
  changeSystem({ displays: [result.value] });
}

/** Brings what waits for a person there before their eyes. */
export function showDesktop(): void {
  void desktop?.then(({ devtools }) => inPassing(devtools.send('Page.bringToFront')));
}

const seen: Screen = {
  open(place, browserContextId) {
    if (place.pictured) return openOutOfSight(place, browserContextId);
    if (browserContextId) return openBlankPage({ hidden: true, browserContextId });
    const opened = lastOpened.then(() => openFromDesktop(place));
    lastOpened = opened.catch(() => {});
    return place.floats ? opened.then((page) => float(page, place)) : opened;
  },
  place(page, place) {
    if (place.pictured) unseen.place(page, place);
    else inTurn(page, () => floating.get(page)?.place(place) ?? moveWindow(page, place));
  },
  raise(page) {
    inFront = page;
    inTurn(page, () => floating.get(page)?.takeKeys() ?? page.devtools.send('Page.bringToFront'));
  },
  blur() {},
};

/** Chromium takes no picture of a page without a window. */
async function openOutOfSight(place: Place, browserContextId?: string): Promise<Page> {
  const page = await openBlankPage({
    newWindow: true,
    background: true,
    windowState: 'minimized',
    browserContextId,
  });
  // A minimized page draws only while somebody films it.
  await page.devtools.send('Page.startScreencast', { maxWidth: 1, maxHeight: 1 });
  unseen.place(page, place);
  return page;
}

const floating = new WeakMap<Page, FloatingWindow>();
const turns = new WeakMap<Page, Promise<unknown>>();
let inFront: Page | undefined;

/** A window is shown before it takes the keys, and the last place that it was given holds. */
function inTurn(page: Page, step: () => Promise<unknown>): void {
  const done = (turns.get(page) ?? Promise.resolve()).then(step, step);
  turns.set(page, done);
  inPassing(done);
}

async function float(page: Page, place: Place): Promise<Page> {
  const window = await setAfloat(page);
  if (window) floating.set(page, window);
  seen.place(page, place);
  return page;
}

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

/**
 * A window is there as soon as it has a page. One that the application hides later on is minimized, and so is one that
 * should float until it is shown; the keys that this one then takes go back to the window that had them.
 */
async function moveWindow(page: Page, { shown: isShown, floats, focused, ...place }: Place): Promise<void> {
  const { devtools } = browser();
  const { windowId, bounds } = await devtools.send('Browser.getWindowForTarget', { targetId: page.targetId });
  const windowState = isShown || (!floats && !put.has(page)) ? 'normal' : 'minimized';
  await devtools.send('Browser.setWindowBounds', { windowId, bounds: { windowState } });
  const hasAppeared = floats && isShown && bounds.windowState === 'minimized';
  if (hasAppeared && !focused && inFront !== page) inPassing(inFront?.devtools.send('Page.bringToFront'));
  const { x, y: top, width, height } = place;
  // On a small screen it lies over the Desktop window, and not half beyond the edge.
  const { workArea } = screen.getDisplayMatching(place);
  const left = floats ? x : Math.max(workArea.x, Math.min(x, workArea.x + workArea.width - width));
  if (windowState === 'minimized' || put.get(page) === JSON.stringify(place)) return;
  put.set(page, JSON.stringify(place));
  await devtools.send('Browser.setWindowBounds', { windowId, bounds: { left, top, width, height } });
}

/** What leaves the application is shown as in any browser. */
export const openBrowserPage = () => openBlankPage({ newWindow: true });

export const {
  open: openWindow,
  place: placeWindow,
  raise: raiseWindow,
  blur: blurWindow,
} = shown ? seen : unseen;
