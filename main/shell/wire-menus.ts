/** The application menu, the tray's beside it, and the menus that pages ask for. */
import { app, Menu, type MenuItemConstructorOptions } from 'electron';
import type { Anchor, MenuSpec } from '../bridge/window-records.ts';
import { buildAppMenu } from './menus/app-menu.ts';
import { buildContextMenu } from './menus/context-menu.ts';
import { foldSublabels } from './menus/fold-sublabels.ts';
import { createShownAppMenu } from './menus/shown-app-menu.ts';
import type { UpdateMenuItem, Updater } from './updates/updater.ts';
import type { Route, SavedTabs } from './window-tabs.ts';
import type { MainWindows } from './wire-windows.ts';
import { type Step, withoutWaiting } from './without-waiting.ts';

export interface MenuSurroundings {
  platform: NodeJS.Platform;
  windows: MainWindows;
  /** None before there is an updater. */
  updater: () => Pick<Updater, 'checkForUpdatesMenuItem' | 'restartToUpdateMenuItem'> | undefined;

  /** Whether the companion agent is connected. */
  tovraConnected?: () => boolean;
  needsYou?: { check: Step };
  tray?: { refresh: (updateItem: UpdateMenuItem | undefined) => void };
  liveMeeting?: { syncPageInFront: Step };
}

const run = withoutWaiting('[menus] a service could not be told:');

export function wireMenus(surroundings: MenuSurroundings) {
  const { platform, windows: main, updater, tovraConnected = () => false } = surroundings;
  const { windows } = main;

  const appMenu = createShownAppMenu({
    set: (items) => Menu.setApplicationMenu(Menu.buildFromTemplate(items)),
    item: (id) => Menu.getApplicationMenu()?.getMenuItemById(id),
    front: windows,
  });
  app.on('browser-window-focus', appMenu.followFront);

  /** For whenever something that a menu shows may have changed. */
  function refreshMenus(): void {
    run(surroundings.needsYou?.check);
    const updateItem = updater()?.restartToUpdateMenuItem();
    const shownUpdateItem = updateItem ?? updater()?.checkForUpdatesMenuItem();
    appMenu.show(
      buildAppMenu({
        platform,
        appName: app.getName(),
        isDev: !app.isPackaged,
        tovra: tovraConnected(),
        updateItems: shownUpdateItem && [shownUpdateItem],
        navigate: main.navigate,
        windows: main.windowActions,
        toggleSidebar() {
          main.toggleSidebar();
          // The system has turned the mark already; it is the page that says what it shows.
          appMenu.followFront();
        },
        toggleList: main.toggleList,
        attachFiles: main.attachFiles,
        reportProblem: main.openReportProblem,
      }),
    );
    surroundings.tray?.refresh(updateItem);
  }

  /** Settles when the menu has closed and the item that was chosen, if any, has been told. */
  function openMenu(contentsId: number, items: MenuItemConstructorOptions[], at?: Anchor): Promise<void> {
    return new Promise((resolve) => {
      Menu.buildFromTemplate(platform === 'win32' ? foldSublabels(items) : items).popup({
        window: main.windowOf(contentsId)?.native,
        ...at,
        // Some systems tell of the end before they tell of the choice.
        callback: () => setImmediate(resolve),
      });
    });
  }

  /** Answers the id of what was chosen, or nothing. */
  async function showMenu(contentsId: number, items: MenuSpec, at?: Anchor): Promise<string | undefined> {
    let chosen: string | undefined;
    const choose = (id: string) => {
      chosen = id;
    };
    await openMenu(contentsId, buildContextMenu(items, choose), at);
    return chosen;
  }

  function reporting<Value>(report: (contentsId: number, value: Value) => void) {
    return (contentsId: number, value: Value) => {
      report(contentsId, value);
      appMenu.followFront();
    };
  }

  return {
    refreshMenus,
    openMenu,
    /** What pages ask of their own window. */
    pageWindows: {
      stateOf: windows.stateOf,
      setTabs(contentsId: number, tabs: SavedTabs): void {
        windows.setTabs(contentsId, tabs);
        run(surroundings.liveMeeting?.syncPageInFront);
      },
      setHasList: reporting(windows.setHasList),
      setSidebarRail: reporting(windows.setSidebarRail),
      setCanAttach: reporting(windows.setCanAttach),
      openWindow: (_contentsId: number, route: Route) => void windows.open({ route }),
      showMenu,
    },
    pageLayout: { get: windows.layoutOf, set: windows.setLayoutOf },
  };
}
