import type { Anchor, MenuSpec } from '../../shell/windows/window-records.ts';
import type { Route, SavedTabs, WindowState } from '../../shell/windows/window-tabs.ts';
import { request } from './operation.ts';

/** The asking window. */
export const window = {
  getState: request<() => WindowState>(0),
  setTabs: request<(tabs: SavedTabs) => void>(1),
  setHasList: request<(hasList: boolean) => void>(1),
  /** Whether the sidebar shows icons only; none without a sidebar. */
  setSidebarRail: request<(rail: boolean | null) => void>(1),
  setCanAttach: request<(canAttach: boolean) => void>(1),
  openInNewWindow: request<(route: Route) => void>(1),
  /** The id of what was chosen; nothing when the menu closed without a choice. */
  showMenu: request<(items: MenuSpec, at?: Anchor) => string | undefined>(2),
};
