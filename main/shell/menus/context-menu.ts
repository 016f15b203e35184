/** A menu that a page asked for, as the system draws it. */
import type { MenuItemConstructorOptions } from 'electron';
import type { MenuSpec } from '../../bridge/window-records.ts';

export function buildContextMenu(spec: MenuSpec, choose: (id: string) => void): MenuItemConstructorOptions[] {
  return spec.map((entry) => {
    if (entry.separator) return { type: 'separator' };
    const { id, label, sublabel, enabled = true, checked, accelerator, submenu } = entry;
    return {
      label,
      sublabel,
      enabled,
      ...(checked !== undefined && { type: 'checkbox', checked }),
      // The page answers to the key itself.
      ...(accelerator && { accelerator, registerAccelerator: false }),
      ...(submenu ? { submenu: buildContextMenu(submenu, choose) } : { click: () => choose(id) }),
    };
  });
}
