/** The application menu, the tray's beside it, and the menus that pages ask for. */
import { app, Menu, type MenuItemConstructorOptions } from 'electron';
import { type Step, withoutWaiting } from '../../base/without-waiting.ts';
import type { TovraAccessService } from '../../shell/features/tovra-access.ts';
import { buildAppMenu } from '../../shell/menus/app-menu.ts';
import { buildContextMenu } from '../../shell/menus/context-menu.ts';
import { createShownAppMenu } from '../../shell/menus/shown-app-menu.ts';
import { inSystemTerms } from '../../shell/menus/system-terms.ts';
import { offerTextMenus } from '../../shell/menus/text-menu.ts';
import type { UpdateMenuItem, Updater } from '../../shell/updates/updater.ts';
import type { Anchor, MenuSpec } from '../../shell/windows/window-records.ts';
import type { Route, SavedTabs } from '../../shell/windows/window-tabs.ts';
import type { MainWindows } from './wire-windows.ts';

export interface MenuSurroundings {
  platform: NodeJS.Platform;
  windows: MainWindows;
  /** None before there is an updater. */
  updater: () => Pick<Updater, 'checkForUpdatesMenuItem' | 'restartToUpdateMenuItem'> | undefined;
  tovraAccess: Pick<TovraAccessService, 'state'>;
  needsYou: { check: Step };
  tray: { refresh: (updateItem: UpdateMenuItem | undefined) => void };
  live: () => { syncPageInFront: Step };
}

const run = withoutWaiting('[menus] a service could not be told:');

export function wireMenus(surroundings: MenuSurroundings) {
  const { platform, windows, updater, tovraAccess, needsYou, tray } = surroundings;
  const { manager } = windows;

  const appMenu = createShownAppMenu({
    set: (items) => Menu.setApplicationMenu(Menu.buildFromTemplate(inSystemTerms(items, platform))),
    item: (id) => Menu.getApplicationMenu()?.getMenuItemById(id),
    front: manager,
  });
  app.on('browser-window-focus', appMenu.followFront);
  offerTextMenus(platform);

  /** Draws the menus anew, whenever something that they show may have changed. */
  function refreshMenus(): void {
    run(needsYou.check);
    const updateItem = updater()?.restartToUpdateMenuItem();
    const shownUpdateItem = updateItem ?? updater()?.checkForUpdatesMenuItem();
    appMenu.show(
      buildAppMenu({
        platform,
        appName: app.getName(),
        isDev: !app.isPackaged,
        tovra: tovraAccess.state() === 'connected',
        updateItems: shownUpdateItem && [shownUpdateItem],
        navigate: windows.navigate,
        windows: windows.windowActions,
        toggleSidebar() {
          windows.toggleSidebar();
          // The system has turned the mark already; it is the page that says what it shows.
          appMenu.followFront();
        },
        toggleList: windows.toggleList,
        attachFiles: windows.attachFiles,
        reportProblem: windows.openReportProblem,
      }),
    );
    tray.refresh(updateItem);
  }

  /** Settles when the menu has closed and the item that was chosen, if any, has been told. */
  function openMenu(contentsId: number, items: MenuItemConstructorOptions[], at?: Anchor): Promise<void> {
    return new Promise((resolve) => {
      Menu.buildFromTemplate(inSystemTerms(items, platform)).popup({
        window: windows.windowOf(contentsId)?.native,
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
      stateOf: manager.stateOf,
      setTabs(contentsId: number, tabs: SavedTabs): void {
        manager.setTabs(contentsId, tabs);
        run(surroundings.live().syncPageInFront);
      },
      setHasList: reporting(manager.setHasList),
      setSidebarRail: reporting(manager.setSidebarRail),
      setCanAttach: reporting(manager.setCanAttach),
      openWindow: (_contentsId: number, route: Route) => void manager.open({ route }),
      showMenu,
    },
    pageLayout: { get: manager.layoutOf, set: manager.setLayoutOf },
  };
}
