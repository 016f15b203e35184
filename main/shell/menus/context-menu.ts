/** A menu that a page asked for, as the system draws it. */
import type { MenuSpec } from '../windows/window-records.ts';
import { hint, type MenuItem, SEPARATOR } from './menu-row.ts';

export function buildContextMenu(spec: MenuSpec, choose: (id: string) => void): MenuItem[] {
  return spec.map((entry) => {
    if (entry.separator) return SEPARATOR;
    const { id, label, sublabel, enabled = true, checked, accelerator, submenu } = entry;
    return {
      label,
      sublabel,
      enabled,
      ...(checked !== undefined && { type: 'checkbox', checked }),
      ...hint(accelerator),
      ...(submenu ? { submenu: buildContextMenu(submenu, choose) } : { click: () => choose(id) }),
    };
  });
}
