/**
 * The floating bar, which is there exactly while somebody can dictate. Its page draws, and asks for room; this side
 * keeps the window at its edge of the display that the pointer is on. It is there all day, so nothing is set or
 * sent unless it has changed.
 */
import { isDeepStrictEqual } from 'node:util';
import { repeat } from '../../base/repeat.ts';
import { withoutWaiting } from '../../base/without-waiting.ts';
import { formatKeySpec } from '../keys/key-label.ts';
import { BAR_EVENTS, type BarConfig } from './bar-bridge.ts';
import type { BarWindow, DictationBarDeps, Display } from './bar-deps.ts';
import { type Area, type BarDock, type BarExtent, barBounds, shownDock } from './bar-layout.ts';
import { barOperations } from './bar-operations.ts';

export interface DictationBar {
  /** Opens, updates or closes it, as dictation and meetings now stand. */
  sync: () => void;
  openRingSetup: () => void;
  /** For another language. */
  reload: () => void;
  dispose: () => void;
}

/** The system tells nobody when the pointer goes over to another display. */
export const FOLLOW_MS = 500;
export const HIDE_MS = 3_600_000;

const saving = withoutWaiting('[dictation] the dock of the bar could not be saved:');

interface OpenBar {
  window: BarWindow;
  stopFollowing: () => void;
  isLoaded: boolean;
  wantsReload?: boolean;
  wantsRingSetup: boolean;
  extent: BarExtent;
  display?: Display;
  bounds?: Area;
  /** What changes without a word to the bar, as of the last placing. */
  placing?: string;
  sent?: BarConfig;
}

export function createDictationBar(deps: DictationBarDeps): DictationBar {
  const { dictation, docks, displays, meetingNotes, platform, now, schedule } = deps;
  let open: OpenBar | undefined;
  /** By the clock and not by a timer: the hour goes on while there is no window, and while the computer sleeps. */
  let hiddenUntil = 0;
  const isHidden = () => now() < hiddenUntil;
  let pillPlace: { dock: BarDock; display: Area } | undefined;

  function sync(): void {
    if (!dictation.menu().enabled) close();
    else if (open) push(open);
    else open = openBar();
  }

  function openRingSetup(): void {
    if (!dictation.menu().enabled || !dictation.settings().ring?.supported) return;
    open ??= openBar();
    open.wantsRingSetup = true;
    if (open.isLoaded) showRingSetup(open);
  }

  function reload(): void {
    if (!open) return;
    // A window that is still on its way to its page would load the empty one that it began with.
    open.wantsReload = !open.isLoaded;
    if (open.wantsReload) return;
    open.isLoaded = false;
    open.window.reload();
  }

  function close(): void {
    const closing = open;
    tearDown();
    closing?.window.destroy();
  }

  function tearDown(): void {
    open?.stopFollowing();
    open = undefined;
  }

  function openBar(): OpenBar {
    const window = deps.createWindow({
      ...barOperations(deps, {
        window: () => window,
        config: () => config(bar),
        hide,
        resize(extent) {
          bar.extent = extent;
          place(bar);
        },
        dockAt: (dock) => dockAt(bar, dock),
      }),
      loaded: () => open === bar && showLoaded(bar),
      closed: () => open === bar && tearDown(),
    });
    const follow = () => place(bar);
    const ends = [
      deps.audience.add(window.page),
      repeat(schedule, follow, FOLLOW_MS).cancel,
      displays.watch(follow),
    ];
    const stopFollowing = () => {
      for (const end of ends) end();
    };
    const bar: OpenBar = { window, stopFollowing, isLoaded: false, wantsRingSetup: false, extent: 'rest' };
    return bar;
  }

  function showLoaded(bar: OpenBar): void {
    bar.isLoaded = true;
    if (bar.wantsReload) {
      reload();
      return;
    }
    // What an earlier document asked for or was told, this one knows nothing of.
    bar.sent = undefined;
    bar.window.setInteractive(false);
    bar.window.setFocusable(false);
    place(bar);
    push(bar);
    bar.window.showInactive();
    if (bar.wantsRingSetup) showRingSetup(bar);
  }

  function showRingSetup(bar: OpenBar): void {
    bar.wantsRingSetup = false;
    place(bar);
    bar.window.showInactive();
    bar.window.setFocusable(true);
    bar.window.focus();
    bar.window.page.send(BAR_EVENTS.onRingSetupOpen);
  }

  function place(bar: OpenBar): void {
    if (open !== bar) return;
    bar.display = displays.nearestPointer();
    const dock = dockOn(bar.display);
    const bounds = barBounds(bar.display.workArea, dock, bar.extent);
    if (!isDeepStrictEqual(bounds, bar.bounds)) bar.window.setBounds(bounds);
    bar.bounds = bounds;

    const placing = JSON.stringify([bar.display.bounds, dock, dictation.stageManagerStrip(), isHidden()]);
    if (placing !== bar.placing) push(bar);
    bar.placing = placing;
  }

  function dockAt(bar: OpenBar, dock: BarDock): void {
    const { display } = bar;
    if (!display || dock === dictation.stageManagerStrip()) return;
    saving(() => docks.set(String(display.id), dock));
    place(bar);
  }

  function dockOn(display: Display | undefined): BarDock {
    return shownDock(display && docks.get(String(display.id)), dictation.stageManagerStrip());
  }

  function hide(): void {
    hiddenUntil = now() + HIDE_MS;
    if (open) place(open);
  }

  function push(bar: OpenBar): void {
    const next = config(bar);
    // During a meeting the pill stays where the person has it.
    if (bar.display && !next.meetingLive) placePill(next.dock, bar.display.bounds);
    if (isDeepStrictEqual(next, bar.sent)) return;
    bar.sent = next;
    bar.window.page.send(BAR_EVENTS.onConfig, next);
  }

  function placePill(dock: BarDock, display: Area): void {
    if (isDeepStrictEqual({ dock, display }, pillPlace)) return;
    pillPlace = { dock, display };
    meetingNotes.place(dock, display);
  }

  function config({ display }: OpenBar): BarConfig {
    const { prefs } = dictation.menu();
    return {
      dock: dockOn(display),
      blocked: dictation.stageManagerStrip(),
      hidden: isHidden(),
      visibility: prefs.bar,
      meetingNotes: meetingNotes.available(),
      meetingLive: meetingNotes.live(),
      toggleKey: prefs.toggle && formatKeySpec(prefs.toggle, platform),
      holdKey: prefs.hold && formatKeySpec(prefs.hold, platform),
      ringAutoSend: prefs.ringAutoSend === true,
      ringAutoSendSupported: dictation.autoSendSupported(),
      ringSetup: prefs.ringSetup ?? { connected: false, dismissed: false },
    };
  }

  return { sync, openRingSetup, reload, dispose: close };
}
