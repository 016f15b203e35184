/**
 * What runs in every page before its own code: it tells the desktop of what a person does there, and lets the page
 * reach what Chromium alone wouldn't give it. The functions are handed over as text, so each uses nothing from
 * outside itself.
 */
import type { DevTools } from '../browser/devtools.ts';
import { offerMenus, PAGE_MENU } from './page-menu.ts';

export type PageReport =
  | { kind: 'press'; button: number; x: number; y: number }
  | { kind: 'key'; key: string; code: string; control: boolean; meta: boolean; alt: boolean; shift: boolean }
  | { kind: 'alt-released' }
  | WantedMenu
  | WheelOverView
  | { kind: 'open'; url: string }
  | { kind: 'file'; place: number };

/** A right click, or the key for it, that the page has left alone. */
export interface WantedMenu
  extends Pick<Electron.ContextMenuParams, 'x' | 'y' | 'isEditable' | 'selectionText' | 'menuSourceType'> {
  kind: 'menu';
}

/** A turn of the wheel at a point of the view with that number. */
export interface WheelOverView {
  kind: 'wheel';
  view: number;
  x: number;
  y: number;
  deltaX: number;
  deltaY: number;
}

type Report = (news: PageReport) => void;

/** Given to the bridge script. */
export interface PageTools {
  /** Where it reaches the core: for messages, and for questions that hold the page up. */
  socket: string;
  ask: string;
  pathOf: (file: File) => string;
}

export interface PageSettings {
  /** The page server's address. */
  server: string;
  /** The number of the page's contents. */
  id: number;
  /** The name of the system as pages read it. */
  platform: string;
  /** Of the page's display: what the system leaves to windows. */
  workArea: Electron.Size;
  schemes: string[];
  /** What the bridge script finds as `process`. */
  process: { platform: string; argv: string[] };
  bridge: string;
}

/** The name under which DevTools lets a page report. */
export const REPORTER = 'reportToDesktop';

/** Where the core finds the files that a page asks about. */
const FILES = 'filesForDesktop';

/** The answer to a report of a file, by the place that the report gave it. */
export async function tellWhereFileLies(devtools: DevTools, place: number): Promise<void> {
  const { result } = await devtools.send('Runtime.evaluate', { expression: `${FILES}.at(${place})` });
  const { path } = await devtools.send('DOM.getFileInfo', { objectId: result.objectId ?? '' });
  const expression = `${FILES}.found(${place}, ${JSON.stringify(path)})`;
  await devtools.send('Runtime.evaluate', { expression });
}

/** Only the page's own document is equipped: frames inside it get nothing. */
export function pageScript({
  server,
  id,
  platform,
  workArea,
  schemes,
  process,
  bridge,
}: PageSettings): string {
  return `if (top === self) (() => {
const send = globalThis.${REPORTER};
delete globalThis.${REPORTER};
const report = (news) => send(JSON.stringify(news));
Object.defineProperty(Navigator.prototype, 'platform', { get: () => ${JSON.stringify(platform)} });
Object.defineProperties(screen, { availWidth: { value: ${workArea.width} }, availHeight: { value: ${workArea.height} } });
(${offerMenus})('${PAGE_MENU}');
(${watchInput})(report);
(${watchViews})(report);
(${watchOpening})(report);
(${openSchemes})(${JSON.stringify(schemes)});
const sender = '${id}?' + encodeURIComponent(location.href);
const tools = {
  socket: 'ws://${server}/bridge/' + sender,
  ask: 'http://${server}/ask/' + sender,
  pathOf: (${locateFiles})(report, '${FILES}'),
};
const process = ${JSON.stringify(process)};
${bridge}
})();`;
}

/** A press brings the window to the front; keys that the page leaves alone may belong to a menu. */
function watchInput(report: Report): void {
  addEventListener(
    'pointerdown',
    ({ button, clientX: x, clientY: y }) => report({ kind: 'press', button, x, y }),
    true,
  );

  /** Electron's windows have none of a browser's own keys: only those that edit a text are left to Chromium. */
  function afterThePage(event: KeyboardEvent): void {
    const { defaultPrevented, key, code, ctrlKey, metaKey, altKey, shiftKey } = event;
    const isFunctionKey = /^F\d+$/.test(key);
    if (defaultPrevented || !(ctrlKey || metaKey || altKey || isFunctionKey)) return;
    report({ kind: 'key', key, code, control: ctrlKey, meta: metaKey, alt: altKey, shift: shiftKey });
    const edits = /^(Key[ACVXYZ]|Arrow.*|Home|End|Backspace|Delete|Insert|Enter)$/.test(code);
    if (isFunctionKey || !(edits || altKey)) event.preventDefault();
  }
  /** Nor do they have a browser's menu: the application hears where one is wanted. */
  addEventListener('contextmenu', (event) => {
    if (event.defaultPrevented) return;
    event.preventDefault();
    const { button, clientX: x, clientY: y } = event;
    const [target] = event.composedPath();
    const isEditable =
      target instanceof HTMLElement && (target.isContentEditable || target.matches(':read-write'));
    const selectionText = String(getSelection());
    report({
      kind: 'menu',
      x,
      y,
      isEditable,
      selectionText,
      menuSourceType: button < 0 ? 'keyboard' : 'mouse',
    });
  });
  let lastKey = '';
  addEventListener(
    'keyup',
    ({ key }) => key === 'Alt' && lastKey === 'Alt' && report({ kind: 'alt-released' }),
  );
  addEventListener(
    'keydown',
    ({ key }) => {
      lastKey = key;
      // Listeners are called in the order of their coming.
      removeEventListener('keydown', afterThePage);
      addEventListener('keydown', afterThePage);
    },
    true,
  );
}

/** The picture of a view stands in the page, which knows nothing of it; and the wheel over it belongs to the view. */
function watchViews(report: Report): void {
  Document.prototype.elementFromPoint = function (x, y) {
    return this.elementsFromPoint(x, y).find((each) => !each.closest('#views-over-page')) ?? null;
  };
  addEventListener(
    'wheel',
    ({ target, offsetX: x, offsetY: y, deltaX, deltaY }) => {
      const view = target instanceof HTMLImageElement && target.dataset.viewOverPage;
      if (view) report({ kind: 'wheel', view: Number(view), x, y, deltaX, deltaY });
    },
    { capture: true, passive: true },
  );
}

/** Pages open no windows: the application is told where to, and may. */
function watchOpening(report: Report): void {
  globalThis.open = (address = '') => {
    report({ kind: 'open', url: new URL(address, document.baseURI).href });
    return null;
  };
  for (const type of ['click', 'auxclick'] as const) {
    addEventListener(type, (event) => {
      const link = event.composedPath().find((each) => each instanceof HTMLAnchorElement);
      const elsewhere = link?.target === '_blank' || event.button === 1 || event.ctrlKey || event.metaKey;
      if (!link?.href || !elsewhere || event.button === 2 || event.defaultPrevented) return;
      event.preventDefault();
      report({ kind: 'open', url: link.href });
    });
  }
}

/** Chromium can't fetch, frame or seek in a scheme it doesn't know: those requests go under a secure address. */
function openSchemes(schemes: string[]): void {
  const secured = (address: string) =>
    address.replace(/^([\w-]+):\/\/([^/]+)/, (whole, scheme, host) =>
      schemes.includes(scheme) ? `https://${host}.${scheme}.localhost` : whole,
    );
  const { fetch } = globalThis;
  globalThis.fetch = (input, init) => fetch(input instanceof Request ? input : secured(String(input)), init);

  for (const { prototype } of [HTMLIFrameElement, HTMLMediaElement]) {
    const source = Object.getOwnPropertyDescriptor(prototype, 'src');
    Object.defineProperty(prototype, 'src', {
      ...source,
      set(address: string) {
        source?.set?.call(this, secured(String(address)));
      },
    });
    const { setAttribute } = prototype;
    prototype.setAttribute = function (name, value) {
      setAttribute.call(this, name, name === 'src' ? secured(String(value)) : value);
    };
  }
}

/**
 * Only the core can find out where a file lies, and not at once. So the page hears of files that come in with a
 * choice, a drop or a paste as soon as that is known, by the same event again.
 */
function locateFiles(report: Report, name: string): PageTools['pathOf'] {
  const paths = new WeakMap<File, string>();
  const asked: { file: File; found: () => void }[] = [];
  Object.defineProperty(globalThis, name, {
    value: {
      at: (place: number) => asked[place]?.file,
      found(place: number, path: string) {
        const { file, found } = asked[place] ?? {};
        if (file) paths.set(file, path);
        found?.();
      },
    },
  });

  function locate(file: File): Promise<void> {
    return new Promise((found) => {
      report({ kind: 'file', place: asked.push({ file, found }) - 1 });
    });
  }

  function filesIn(event: Event): File[] {
    if (event instanceof DragEvent) return [...(event.dataTransfer?.files ?? [])];
    if (event instanceof ClipboardEvent) return [...(event.clipboardData?.files ?? [])];
    return event.target instanceof HTMLInputElement ? [...(event.target.files ?? [])] : [];
  }

  /** The transfer of an event is emptied when the event is over. */
  function again(event: Event, files: File[]): Event {
    const transfer = new DataTransfer();
    for (const file of files) transfer.items.add(file);
    const { type } = event;
    const how = { bubbles: true, cancelable: true, composed: true };
    if (event instanceof DragEvent) {
      const { clientX, clientY } = event;
      return new DragEvent(type, { ...how, clientX, clientY, dataTransfer: transfer });
    }
    if (event instanceof ClipboardEvent) return new ClipboardEvent(type, { ...how, clipboardData: transfer });
    return new Event(type, how);
  }

  for (const type of ['change', 'drop', 'paste']) {
    addEventListener(
      type,
      (event) => {
        const files = filesIn(event);
        const unknown = files.filter((file) => !paths.has(file));
        if (unknown.length === 0) return;
        event.stopImmediatePropagation();
        event.preventDefault();
        const repeated = again(event, files);
        const { target } = event;
        void Promise.all(unknown.map(locate)).then(() => target?.dispatchEvent(repeated));
      },
      true,
    );
  }
  return (file) => paths.get(file) ?? '';
}
