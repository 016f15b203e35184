/** Windows draws no sublabels: there a row's second line goes into brackets behind its first. */
import type { MenuItemConstructorOptions } from 'electron';

export function foldSublabel({ sublabel, ...item }: MenuItemConstructorOptions): MenuItemConstructorOptions {
  return sublabel ? { ...item, label: `${item.label ?? ''} (${sublabel})` } : item;
}

/** With those of every submenu. */
export function foldSublabels(items: MenuItemConstructorOptions[]): MenuItemConstructorOptions[] {
  return items.map((item) => ({
    ...foldSublabel(item),
    ...(Array.isArray(item.submenu) && { submenu: foldSublabels(item.submenu) }),
  }));
}
