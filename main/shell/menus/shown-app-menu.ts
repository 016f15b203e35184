/**
 * The application menu as it stands. It is only set again when it would read differently, since a menu that the
 * person has open closes then; the items that follow the window in front are set on the menu itself.
 */
import { ATTACH_FILES_ID, SIDEBAR_RAIL_IDS, TOGGLE_LIST_ID } from './app-menu.ts';
import type { MenuItem } from './menu-row.ts';

export interface ShownAppMenuDeps {
  set: (items: MenuItem[]) => void;
  /** An item of the menu that was set last. */
  item: (id: string) => { enabled: boolean; checked: boolean } | null | undefined;
  /** What the window in front says of itself. */
  front: {
    focusedHasList: () => boolean;
    /** None without a sidebar. */
    focusedSidebarRail: () => boolean | null;
    focusedCanAttach: () => boolean;
  };
}

export function createShownAppMenu({ set, item, front }: ShownAppMenuDeps) {
  let appMenuShown = '';

  const showListAvailability = () => change(TOGGLE_LIST_ID, { enabled: front.focusedHasList() });
  const showAttachAvailability = () => change(ATTACH_FILES_ID, { enabled: front.focusedCanAttach() });

  function showSidebarRail(): void {
    const rail = front.focusedSidebarRail();
    for (const id of SIDEBAR_RAIL_IDS) change(id, { enabled: rail !== null, checked: rail === true });
  }

  /** An item that this menu lacks has nothing to show. */
  function change(id: string, state: { enabled: boolean; checked?: boolean }): void {
    Object.assign(item(id) ?? {}, state);
  }

  function followFront(): void {
    showListAvailability();
    showSidebarRail();
    showAttachAvailability();
  }

  return {
    followFront,
    show(items: MenuItem[]): void {
      // What an item does has no text, so this compares everything else.
      const description = JSON.stringify(items);
      if (description === appMenuShown) return;
      set(items);
      appMenuShown = description;
      followFront();
    },
  };
}
