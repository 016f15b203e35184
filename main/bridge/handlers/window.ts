import { normalizeMenu } from '../../shell/windows/window-records.ts';
import { normalizeRoute, normalizeTabs, type Route } from '../../shell/windows/window-tabs.ts';
import { fail, flag, normalizeAnchor, orNull } from '../checks/values.ts';
import { type Handlers, handleFrom, type WindowServiceOf } from '../handler.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type Window = typeof IpcInvoke.window;
type Operations = WindowServiceOf<Window>;

export interface WindowDeps {
  windows: Omit<Operations, 'getState' | 'openInNewWindow'> & {
    stateOf: Operations['getState'];
    openWindow: Operations['openInNewWindow'];
  };
}

export function windowHandlers({ windows }: WindowDeps): Handlers<Window> {
  return {
    getState: handleFrom((windowId) => windows.stateOf(windowId)),
    setTabs: handleFrom((windowId, tabs) => windows.setTabs(windowId, normalizeTabs(tabs) ?? fail('tabs'))),
    setHasList: handleFrom((windowId, hasList) => windows.setHasList(windowId, state(hasList))),
    setSidebarRail: handleFrom((windowId, rail) => windows.setSidebarRail(windowId, orNull(state)(rail))),
    setCanAttach: handleFrom((windowId, canAttach) => windows.setCanAttach(windowId, state(canAttach))),
    openInNewWindow: handleFrom((windowId, route) => windows.openWindow(windowId, checkedRoute(route))),
    showMenu: handleFrom((windowId, items, at) =>
      windows.showMenu(windowId, normalizeMenu(items) ?? fail('menu'), normalizeAnchor(at)),
    ),
  };
}

function state(value: unknown): boolean {
  return flag(value, 'state');
}

function checkedRoute(value: unknown): Route {
  return normalizeRoute(value) ?? fail('page');
}
