/**
 * Every main window and its tabs. The last visible window hides instead of closing, so that the application lives
 * on in the tray, and the windows open at quit come back at the next start. Where they stood isn't kept.
 */
import type { LayoutStore } from './layout-store.ts';
import type { ManagedWindow, SendPageEvent } from './main-window.ts';
import { applyTabCommand, openAfter } from './tab-set.ts';
import type { ColumnPrefs } from './window-records.ts';
import {
  type LiveTab,
  MAIN_CHAT_ROUTE,
  type Route,
  type SavedTabs,
  singleTab,
  type TabCommand,
  type WindowState,
} from './window-tabs.ts';

export interface WindowManagerDeps<Window extends ManagedWindow> {
  /** Makes a window, at a point of the screen or where the system puts it. */
  create: (key: string, at?: Point) => Window;
  store: LayoutStore;
  isQuitting: () => boolean;
}

interface Point {
  x: number;
  y: number;
}

interface Entry<Window extends ManagedWindow> {
  /** Names the window in the layout file: "main", "w2", "w3" and so on. */
  readonly key: string;
  readonly window: Window;
  tabs: SavedTabs;
  /** Whether it was opened for its route, and the live meeting it was opened for: told to its page once. */
  opened: boolean;
  liveTab?: LiveTab;
  /** The page has read its tabs, and changes them itself from then on. */
  read: boolean;
  /** The page shows its tabs, so it follows where it is sent. */
  follows: boolean;
  /** The page is on its way out, and the next one hasn't read its tabs yet. */
  leaving: boolean;
  /** Where it is sent as soon as it does. */
  onceItFollows?: () => void;
  /** What the page says of itself, for the menus. */
  hasList: boolean;
  rail: boolean | null;
  canAttach: boolean;
}

/** How far a new window stands from the one in front, so that both can be seen. */
const CASCADE = 26;

export function createWindowManager<Window extends ManagedWindow>({
  create,
  store,
  isQuitting,
}: WindowManagerDeps<Window>) {
  type Managed = Entry<Window>;
  let entries: Managed[] = [];
  let lastFocused: Managed | undefined;

  const live = () => entries.filter(({ window }) => !window.isDestroyed());
  const entryOf = (contentsId: number) => live().find(({ window }) => window.contentsId === contentsId);
  const withSystemFocus = () => live().find(({ window }) => window.isFocused());

  /** The window that menu commands are for, also while another application has the focus. */
  function inFront(): Managed | undefined {
    return (
      withSystemFocus() ??
      live().find((entry) => entry === lastFocused) ??
      live().find(({ window }) => window.isVisible())
    );
  }

  function make({ key = freeKey(), ...opening }: Partial<Managed> = {}): Managed {
    const bounds = inFront()?.window.getBounds();
    const window = create(key, bounds && { x: bounds.x + CASCADE, y: bounds.y + CASCADE });
    const entry: Managed = {
      tabs: singleTab(),
      opened: false,
      read: false,
      follows: false,
      leaving: false,
      hasList: false,
      rail: null,
      canAttach: false,
      ...opening,
      key,
      window,
    };
    entries.push(entry);
    window.onFocus(() => {
      lastFocused = entry;
    });
    window.onPageLeft(() => {
      Object.assign(entry, { follows: false, leaving: true });
    });
    window.onClose((cancel) => {
      if (isQuitting() || live().some((other) => other !== entry && other.window.isVisible())) return;
      cancel();
      window.hide();
    });
    window.onClosed(() => {
      if (!isQuitting()) dismiss(entry);
    });
    surviving(keepWindows);
    return entry;
  }

  /** The first key that neither an open window nor a saved one has. */
  function freeKey(): string {
    const taken = new Set([...live(), ...store.windows()].map(({ key }) => key));
    let key = 'main';
    for (let number = 2; taken.has(key); number += 1) key = `w${number}`;
    return key;
  }

  /** A window that its user closed doesn't come back. */
  function dismiss(entry: Managed): void {
    entries = entries.filter((other) => other !== entry);
    if (lastFocused === entry) lastFocused = undefined;
    surviving(() => {
      store.forget(entry.key);
      keepWindows();
    });
  }

  /**
   * Saves where all windows stand, also those that a quit has closed already, while the page of another still says
   * where it is.
   */
  function keepWindows(): void {
    store.setWindows(entries.map(({ key, tabs }) => ({ key, ...tabs })));
  }

  function bringUp(entry: Managed): Window {
    entry.window.show();
    entry.window.focus();
    return entry.window;
  }

  const opening = (route: Route | undefined) => ({ tabs: singleTab(route), opened: route !== undefined });

  /** A route gets a tab of its own in the first window, beside those that were saved. */
  function restore(route?: Route, liveTab?: LiveTab): void {
    const saved = store.windows();
    if (saved.length === 0) make({ key: 'main', ...opening(route), liveTab });
    for (const [place, { key, ...tabs }] of saved.entries()) {
      const isLed = route !== undefined && place === 0;
      make(isLed ? { key, tabs: openAfter(tabs, { route }), opened: true, liveTab } : { key, tabs });
    }
  }

  /**
   * Brings the application up. Windows that are there come as they are: the route and the live tab are for a new one.
   * One that is shown has the focus for a moment, and what stands in it counts as read: so whoever works in another
   * has only the hidden ones shown.
   */
  function show(route?: Route, liveTab?: LiveTab): Window {
    const front = inFront() ?? live()[0];
    if (!front) return bringUp(make({ key: 'main', ...opening(route), liveTab }));
    const isInUse = front.window.isFocused();
    for (const other of live())
      if (other !== front && !(isInUse && other.window.isVisible())) other.window.show();
    return bringUp(front);
  }

  const send: SendPageEvent = (event, ...payload) => {
    for (const { window } of live()) window.send(event, ...payload);
  };

  const sendToFocused: SendPageEvent = (event, ...payload) => {
    inFront()?.window.send(event, ...payload);
  };

  /**
   * For what leads somewhere in the window in front. The page of a window that is only coming up would miss it, so
   * it is told once it shows its tabs. Of several such wishes the last one holds.
   */
  const lead: SendPageEvent = (event, ...payload) => {
    const entry = inFront();
    if (!entry) return;
    const tell = () => entry.window.send(event, ...payload);
    if (entry.follows) tell();
    else entry.onceItFollows = tell;
  };

  function stateOf(contentsId: number): WindowState {
    const entry = entryOf(contentsId);
    if (!entry) return singleTab();
    const { tabs, opened, liveTab } = entry;
    Object.assign(entry, { read: true, leaving: false, opened: false, liveTab: undefined });
    return { ...tabs, ...(opened && { opened }), ...(liveTab && { liveTab }) };
  }

  /** What a page still says of tabs that were reset since it read them belongs to an account that is gone. */
  function setTabs(contentsId: number, tabs: SavedTabs): void {
    const entry = entryOf(contentsId);
    if (!entry?.read) return;
    entry.tabs = tabs;
    // The last words of a page that loads again don't mean that the next one listens.
    if (!entry.leaving) startFollowing(entry);
    keepWindows();
  }

  function startFollowing(entry: Managed): void {
    const { onceItFollows } = entry;
    Object.assign(entry, { follows: true, onceItFollows: undefined });
    onceItFollows?.();
  }

  /** A menu's command. Closing the last tab closes the window. */
  function tab(command: TabCommand): void {
    const entry = inFront();
    if (!entry) return;
    if (command.kind === 'close' && entry.tabs.tabs.length <= 1) {
      entry.window.close();
    } else if (entry.read) {
      entry.window.send('tab', command);
    } else {
      entry.tabs = applyTabCommand(entry.tabs, command, () => ({ route: MAIN_CHAT_ROUTE }));
      surviving(keepWindows);
    }
  }

  /** Empties the tabs for the next account, be their windows open or only saved. */
  function resetTabs(): void {
    for (const entry of live()) {
      Object.assign(entry, opening(undefined), {
        liveTab: undefined,
        read: false,
        follows: false,
        onceItFollows: undefined,
      });
    }
    surviving(() => {
      if (live().length > 0) keepWindows();
      else store.setWindows(store.windows().map(({ key }) => ({ key, ...singleTab() })));
    });
  }

  /** What a page says of itself; one whose window is gone says it to nobody. */
  function note(contentsId: number, report: Partial<Pick<Managed, 'hasList' | 'rail' | 'canAttach'>>): void {
    Object.assign(entryOf(contentsId) ?? {}, report);
  }

  return {
    restore,
    open: ({ route }: { route?: Route } = {}) => bringUp(make(opening(route))),
    show,
    hide() {
      for (const { window } of live()) window.hide();
    },

    all: () => live().map(({ window }) => window),
    /** Also of a window that a quit has closed, whose page may still have had something to say. */
    keyOf: (contentsId: number) => entries.find(({ window }) => window.contentsId === contentsId)?.key,
    keys: () => entries.map(({ key }) => key),
    focused: () => inFront()?.window,
    anyVisible: () => live().some(({ window }) => window.isVisible()),
    /** Whether the person works in a main window now. */
    inFront: () => withSystemFocus() !== undefined,
    focusedRoute(): Route | undefined {
      const tabs = withSystemFocus()?.tabs;
      return tabs?.tabs[tabs.active]?.route;
    },

    /** Whether the conversation is the page of a tab in front. */
    shows: (conversation: string) =>
      live().some(({ tabs }) => {
        const { topic, conversationId = topic } = tabs.tabs[tabs.active]?.route ?? {};
        return conversationId === conversation;
      }),

    send,
    sendToFocused,
    lead,

    stateOf,
    setTabs,
    tab,
    resetTabs,

    setHasList: (contentsId: number, hasList: boolean) => note(contentsId, { hasList }),
    setSidebarRail: (contentsId: number, rail: boolean | null) => note(contentsId, { rail }),
    setCanAttach: (contentsId: number, canAttach: boolean) => note(contentsId, { canAttach }),
    focusedHasList: () => inFront()?.hasList === true,
    focusedSidebarRail: () => inFront()?.rail ?? null,
    focusedCanAttach: () => inFront()?.canAttach === true,

    layoutOf: (contentsId: number): ColumnPrefs => store.get(entryOf(contentsId)?.key ?? 'main'),
    setLayoutOf(contentsId: number, columns: ColumnPrefs): void {
      const entry = entryOf(contentsId);
      if (entry) store.set(entry.key, columns);
    },
  };
}

/** A full disk costs the memory of the windows, not the windows. */
function surviving(write: () => void): void {
  try {
    write();
  } catch (failure) {
    console.error('[windows] cannot write the layout file:', failure);
  }
}
