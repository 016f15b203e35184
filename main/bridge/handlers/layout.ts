/*
 * Reads and stores the column layout of the asking window, which is known by its id. A layout to
 * be stored must have the right shape before its widths are normalized.
 */
import { isFiniteNumber, recordOf } from '../../base/values/stored-values.ts';
import { type ColumnPrefs, normalizeColumns } from '../../shell/windows/window-records.ts';
import { fail } from '../checks/values.ts';
import { type Handlers, handleFrom, type WindowServiceOf } from '../handler.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type Layout = typeof IpcInvoke.layout;

export interface LayoutDeps {
  layout: WindowServiceOf<Layout>;
}

export function layoutHandlers({ layout }: LayoutDeps): Handlers<Layout> {
  return {
    get: handleFrom((windowId) => layout.get(windowId)),
    set: handleFrom((windowId, columns) => layout.set(windowId, columnPrefs(columns))),
  };
}

/** Widths out of range are no fault of the page: they are brought into it. */
function columnPrefs(value: unknown): ColumnPrefs {
  const { sidebar, list, pane, sidebarCollapsed, collapsedSections } = recordOf(value);
  // Only the pane may be null; the sidebar and the list need a number. NaN and Infinity are
  // refused here, not brought into range.
  const areWidths =
    isFiniteNumber(sidebar) && isFiniteNumber(list) && (pane === null || isFiniteNumber(pane));
  // The sections are only known to be an array at this point; their entries are not checked here.
  const isLayout = areWidths && typeof sidebarCollapsed === 'boolean' && Array.isArray(collapsedSections);
  return isLayout ? normalizeColumns(value) : fail('layout');
}
