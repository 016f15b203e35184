/*
 * Opens a menu from whatever button the caller draws, anchored to the span around it, so that the
 * button needs no ref of its own.
 */
import { type ReactNode, useRef } from 'react';
import type { MenuEntry } from '../../../../main/shell/windows/window-records.ts';
import { useMenu } from '../../../kit/menus/use-menu.ts';

interface MenuButtonProps {
  /**
   * Called at each opening, not at render.
   */
  items: () => MenuEntry[];
  onChoose: (id: string) => void;
  children: (open: () => void) => ReactNode;
}

/** Hangs one of the system's menus from a button. */
export function MenuButton({ items, onChoose, children }: MenuButtonProps) {
  const anchor = useRef<HTMLSpanElement>(null);
  const openMenu = useMenu();
  return (
    <span ref={anchor}>{children(() => openMenu({ currentTarget: anchor.current }, items(), onChoose))}</span>
  );
}
