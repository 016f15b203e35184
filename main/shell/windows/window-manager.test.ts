/*
 * Drives the window manager with fake windows and a real layout file in a temporary folder. `run`
 * stands for one run of the application, and a second run on the same file for a restart. The
 * tests play the page's part too: stateOf is the page reading its tabs, setTabs the page reporting
 * them, and `reload` the page going away. Results are read from the windows, from what their pages
 * were sent and from the store.
 */
import { EventEmitter } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { createLayoutStore } from './layout-store.ts';
import type { ManagedWindow } from './main-window.ts';
import { createWindowManager } from './window-manager.ts';
import { DEFAULT_COLUMNS } from './window-records.ts';
import { type SavedTabs, singleTab } from './window-tabs.ts';

interface FakeWindow extends ManagedWindow {
  /**
   * Lets a test tell which saved window this one is, also in a later run.
   */
  key: string;
  /** What its page was sent. */
  sent: unknown[][];
  reload: () => void;
}

/** One run of the application, on a screen where the last window has the focus unless the person is elsewhere. */
function run(layoutFile: string) {
  // From back to front, the last one being in front. A window that isn't in here counts as
  // destroyed.
  const screen: FakeWindow[] = [];
  let quitting = false;
  let elsewhere = false;
  // Ids start at 1 and aren't used twice in a run, so 0 and 99 can stand for no window in the
  // tests below.
  let lastId = 0;

  function create(key: string, at = { x: 100, y: 100 }): FakeWindow {
    const happened = new EventEmitter();
    let visible = false;
    lastId += 1;
    const window: FakeWindow = {
      key,
      sent: [],
      contentsId: lastId,
      isDestroyed: () => !screen.includes(window),
      isVisible: () => visible,
      // Needs all three: the person is in this application, the window is visible, and it lies in
      // front.
      isFocused: () => !elsewhere && visible && screen.at(-1) === window,
      getBounds: () => ({ ...at, width: 1180, height: 760 }),
      show: () => {
        visible = true;
      },
      hide: () => {
        visible = false;
      },
      // Moves the window to the front before telling the listeners, so that they already see the
      // new order.
      focus() {
        elsewhere = false;
        screen.push(...screen.splice(screen.indexOf(window), 1));
        happened.emit('focus');
      },
      // The listener gets a function that cancels. Emitting is synchronous, so by the next line
      // it's known whether the window stays. Otherwise it leaves the screen before "closed" is
      // told, and listeners then find it destroyed.
      close() {
        const cancel = vi.fn();
        happened.emit('close', cancel);
        if (cancel.mock.calls.length > 0) return;
        screen.splice(screen.indexOf(window), 1);
        happened.emit('closed');
      },
      // The window stays, with its id. Only its page is told to be gone.
      reload: () => happened.emit('left'),
      send: (...event: unknown[]) => void window.sent.push(event),
      onClose: (listener) => happened.on('close', listener),
      onClosed: (listener) => happened.on('closed', listener),
      onFocus: (listener) => happened.on('focus', listener),
      onPageLeft: (listener) => happened.on('left', listener),
    };
    screen.push(window);
    return window;
  }

  const store = createLayoutStore(layoutFile);
  return {
    store,
    windows: createWindowManager({ create, store, isQuitting: () => quitting }),
    // Sends no event: the windows just stop saying that they have the focus.
    leave() {
      elsewhere = true;
    },
    quit() {
      quitting = true;
      // Goes over a copy, since each window that closes takes itself out of `screen`. `quitting`
      // is set before, so the manager can tell this from a person closing windows.
      for (const window of [...screen]) window.close();
    },
  };
}

/**
 * The second tab is the one shown, so a test notices if the place is lost and falls back to 0.
 */
const files: SavedTabs = {
  tabs: [{ route: { section: 'noriva' } }, { route: { section: 'files' }, title: 'Letters' }],
  active: 1,
};
const todos = singleTab({ section: 'todos' });

let layoutFile: string;
// A folder of its own for each test, so no saved layout reaches the next one.
beforeEach(() => {
  layoutFile = join(mkdtempSync(join(tmpdir(), 'windows-')), 'window-layout.json');
});
afterEach(() => {
  vi.restoreAllMocks();
  rmSync(dirname(layoutFile), { recursive: true });
});

test('windows open at quit come back with their tabs and columns; one that was closed does not', () => {
  const { windows, store, quit } = run(layoutFile);
  windows.restore();
  const [first, second, third] = [...windows.all(), windows.open(), windows.open()];
  for (const window of windows.all()) {
    window.show();
    // Plays the pages reading their tabs, which comes before what they report below.
    windows.stateOf(window.contentsId);
  }
  windows.setTabs(first?.contentsId ?? 0, files);
  windows.setTabs(third?.contentsId ?? 0, todos);
  for (const { contentsId } of windows.all()) {
    windows.setLayoutOf(contentsId, { ...DEFAULT_COLUMNS, sidebar: 300 });
  }
  // Closed while others are visible and nobody is quitting, so this window is really gone and
  // should be forgotten.
  second?.close();
  quit();

  const next = run(layoutFile).windows;
  next.restore();
  expect(next.all().map(({ key, contentsId }) => [key, next.stateOf(contentsId)])).toEqual([
    ['main', files],
    ['w3', todos],
  ]);
  // w2 had 300 as well. Its 236 shows that its columns went with it, while those of the windows
  // open at quit stayed.
  expect(['main', 'w2', 'w3'].map((key) => store.get(key).sidebar)).toEqual([300, 236, 300]);
});

test('the last visible window hides instead of closing, and is shown again as it was', () => {
  const { windows } = run(layoutFile);
  const [first, second] = [windows.show(), windows.open()];
  first.hide();
  // The first is hidden, so this is the last one visible: it should cancel its close and hide.
  second.close();
  expect(windows.anyVisible()).toBe(false);
  // The same window object comes back, not a new one, and the other hidden window with it.
  expect(windows.show({ section: 'files' })).toBe(second);
  expect(windows.all().map((window) => window.isVisible())).toEqual([true, true]);
  // The route asked for doesn't replace the tabs that the window had.
  expect(windows.stateOf(second.contentsId)).toEqual(singleTab());

  // Also while somebody works in another.
  first.hide();
  // The array is filled from left to right, so isVisible is asked after show has run.
  expect([windows.show(), first.isVisible()]).toEqual([second, true]);
});

test('a new window leaves the keys of saved ones alone, and stands beside the one in front', () => {
  createLayoutStore(layoutFile).setWindows([
    { key: 'main', ...files },
    { key: 'w2', ...files },
  ]);
  const { windows } = run(layoutFile);
  const opened = windows.open();
  // The saved windows weren't restored, yet w2 is taken: using it again would overwrite tabs that
  // are still to come back.
  expect(opened.key).toBe('w3');
  // The window in front stands at 100, 100, and the new one 26 further each way.
  expect(windows.open().getBounds()).toMatchObject({ x: 126, y: 126 });
});

test('commands go to the window that had the focus last, also while another application has it', () => {
  const { windows, leave } = run(layoutFile);
  const [first, second] = [windows.show({ section: 'files' }), windows.open()];
  // The second was opened last, so without this it would be the one in front.
  first.focus();
  expect(windows.focusedRoute()).toEqual({ section: 'files' });
  leave();
  // Neither window has the focus now, and the command still goes to the one that had it last.
  // `send` below reaches both.
  windows.sendToFocused('toggleList');
  windows.send('conversationChanged');
  expect([first.sent, second.sent]).toEqual([
    [['toggleList'], ['conversationChanged']],
    [['conversationChanged']],
  ]);
  // These two are stricter than sendToFocused: with the person elsewhere, no window is in front
  // and there is no route.
  expect([windows.inFront(), windows.focusedRoute()]).toEqual([false, undefined]);
});

test('tabs are changed here until the page has read them, and by the page from then on', () => {
  const { windows, store } = run(layoutFile);
  const { contentsId, sent } = windows.show();
  windows.tab({ kind: 'new' });
  // The new tab is at place 1 of two, and a step on goes round: (1 + 1 + 2) % 2 = 0.
  windows.tab({ kind: 'step', by: 1 });
  expect(store.windows()).toMatchObject([{ tabs: [{}, {}], active: 0 }]);
  // From this read on the page has the live tabs, so the next command is sent to it and not
  // applied here.
  windows.stateOf(contentsId);
  windows.tab({ kind: 'close' });
  expect(sent).toEqual([['tab', { kind: 'close' }]]);
  windows.setTabs(contentsId, todos);
  // The page has reported a single tab, so closing it closes the window, which hides as the last
  // one visible.
  windows.tab({ kind: 'close' });
  expect(windows.anyVisible()).toBe(false);
});

test('a page learns once what its window was opened for', () => {
  const { windows } = run(layoutFile);
  const liveTab = { meetingId: 'm1', tab: 'notes' } as const;
  const { contentsId } = windows.show({ section: 'sessions' }, liveTab);
  const tabs = singleTab({ section: 'sessions' });
  expect(windows.stateOf(contentsId)).toEqual({ ...tabs, opened: true, liveTab });
  // The second read, such as after a reload, must not open the live tab again.
  expect(windows.stateOf(contentsId)).toEqual(tabs);
});

test('what the first window is asked for stands beside the tabs that were saved', () => {
  createLayoutStore(layoutFile).setWindows([
    { key: 'main', ...files },
    { key: 'w2', ...todos },
  ]);
  const { windows } = run(layoutFile);
  windows.restore({ section: 'sessions' });
  const [first, second] = windows.all().map(({ contentsId }) => windows.stateOf(contentsId));
  // The saved tabs show place 1, so the new one opens at place 2, which here is the end. The
  // second window stays as saved.
  const tabs = [...files.tabs, { route: { section: 'sessions' } }];
  expect([first, second]).toEqual([{ tabs, active: 2, opened: true }, todos]);
});

test('a page that is only coming up is sent where it should go once it shows its tabs', () => {
  const { windows } = run(layoutFile);
  const { contentsId, sent, reload } = windows.show();
  windows.lead('navigate', 'files');
  // Takes the place of the target before it: one target waits, not a queue.
  windows.lead('navigate', 'settings');
  windows.stateOf(contentsId);
  // Reading the tabs isn't enough. The target goes out when the page first reports tabs, and the
  // second report doesn't send it again.
  expect(sent).toEqual([]);
  windows.setTabs(contentsId, todos);
  windows.setTabs(contentsId, files);
  // splice(0) also empties the list, so the next check sees just what came after.
  expect(sent.splice(0)).toEqual([['navigate', 'settings']]);

  windows.lead('navigate', 'todos');
  expect(sent.splice(0)).toEqual([['navigate', 'todos']]);
  reload();
  windows.lead('navigate', 'needs-you');
  expect(sent).toEqual([]);
  // The target that was waiting goes with the tabs: the report that follows must not send it.
  windows.resetTabs();
  windows.setTabs(contentsId, todos);
  expect(sent).toEqual([]);
});

test('the last words of a page that loads again are kept, and it is the next page that is sent on', () => {
  const { windows } = run(layoutFile);
  const { contentsId, sent, reload } = windows.show();
  windows.stateOf(contentsId);
  reload();
  // A late report from the page that is leaving. Its tabs are kept, but it doesn't count as the
  // next page being ready, so the target below has to wait.
  windows.setTabs(contentsId, files);
  windows.lead('navigate', 'todos');
  expect(windows.stateOf(contentsId)).toEqual(files);
  expect(sent).toEqual([]);
  // The first report after the new page's read, and the one that releases the target.
  windows.setTabs(contentsId, files);
  expect(sent).toEqual([['navigate', 'todos']]);
});

describe('a sign-out empties the tabs', () => {
  test.each([
    ['of open windows', true],
    ['of saved windows', false],
  ])('%s', (_which, open) => {
    createLayoutStore(layoutFile).setWindows([
      { key: 'main', ...files },
      { key: 'w2', ...files },
    ]);
    const { windows, store } = run(layoutFile);
    // Without this no window is open, the loops over windows.all() do nothing, and just the saved
    // tabs are tested.
    if (open) windows.restore();
    for (const { contentsId } of windows.all()) windows.stateOf(contentsId);
    windows.resetTabs();
    // Pages that haven't read the emptied tabs yet still report old ones. Accepting these would
    // bring tabs back after the sign-out.
    for (const { contentsId } of windows.all()) windows.setTabs(contentsId, todos);
    expect(store.windows()).toEqual([
      { key: 'main', ...singleTab() },
      { key: 'w2', ...singleTab() },
    ]);
    expect(windows.all().map(({ contentsId }) => windows.stateOf(contentsId))).toEqual(
      open ? [singleTab(), singleTab()] : [],
    );
  });
});

test('a layout file that cannot be written costs the page its request, and the person nothing', () => {
  writeFileSync(layoutFile, '');
  const log = vi.spyOn(console, 'error').mockReturnValue();
  // The place of the file's folder is taken by a file.
  const { windows } = run(join(layoutFile, 'window-layout.json'));
  const [first, second] = [windows.show(), windows.open()];
  windows.tab({ kind: 'new' });
  second.close();
  expect(windows.all()).toEqual([first]);
  // Four changes came before: show, open, the new tab and the close. Each failure is logged and
  // stops nothing.
  expect(log).toHaveBeenCalledTimes(4);
  windows.stateOf(first.contentsId);
  // Here a page is asking, so it gets the error. The tabs it reported hold all the same for as
  // long as this run lasts.
  expect(() => windows.setTabs(first.contentsId, todos)).toThrow();
  expect(windows.stateOf(first.contentsId)).toEqual(todos);
});

test('what a page reports holds for its window, and for no other', () => {
  const { windows } = run(layoutFile);
  const [first, second] = [windows.show(), windows.open()];
  windows.setHasList(first.contentsId, true);
  windows.setSidebarRail(first.contentsId, false);
  // No window has this id, so the report must not show up in either of them.
  windows.setCanAttach(99, true);
  // A function, so that the values are asked anew after each change of focus.
  const reported = () => [windows.focusedHasList(), windows.focusedSidebarRail(), windows.focusedCanAttach()];
  second.focus();
  // null tells that the page has reported nothing about its sidebar, unlike the false that the
  // first one reported.
  expect(reported()).toEqual([false, null, false]);
  first.focus();
  expect(reported()).toEqual([true, false, false]);
});
