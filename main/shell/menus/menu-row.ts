import type { MenuItemConstructorOptions } from 'electron';

export type MenuItem = MenuItemConstructorOptions;

export const SEPARATOR: MenuItem = { type: 'separator' };

/** Greyed without an action. */
export function row(label: string, action: (() => void) | undefined): MenuItem {
  return { label, enabled: action !== undefined, click: () => action?.() };
}

/** Keys that are only shown: others answer to them. */
export function hint(accelerator: string | null | undefined): MenuItem {
  return accelerator ? { accelerator, registerAccelerator: false } : {};
}
