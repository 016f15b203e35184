import { useCallback } from 'react';
import type { Anchor, MenuEntry } from '../../../main/shell/windows/window-records.ts';
import { useApi } from '../api.tsx';

const MENU_GAP = 4;

type OpenMenu = (
  event: { readonly currentTarget: Element | null },
  items: MenuEntry[],
  choose: (id: string) => void,
) => Promise<void>;

/**
 * Opens one of the system's own menus under the control that was clicked, and settles when it has closed. A menu that
 * is left, or that can't be drawn, chooses nothing.
 */
export function useMenu(): OpenMenu {
  const { showMenu } = useApi().window;
  return useCallback(
    async ({ currentTarget }, items, choose) => {
      const chosen = await showMenu(items, currentTarget ? below(currentTarget) : undefined).catch(
        () => undefined,
      );
      if (chosen) choose(chosen);
    },
    [showMenu],
  );
}

/** Where a menu of the system opens for a control. */
export function below(element: Element): Anchor {
  const { left, bottom } = element.getBoundingClientRect();
  return { x: left, y: bottom + MENU_GAP };
}
