/**
 * Menus say in their labels what a person reads. The system takes some of it for something else, or leaves it out,
 * so every menu passes through here before it is built.
 */
import type { MenuItem } from './menu-row.ts';

export function inSystemTerms(items: readonly MenuItem[], platform: NodeJS.Platform): MenuItem[] {
  return items.map((item) => {
    const { label, sublabel, submenu, ...rest } = platform === 'win32' ? foldSublabel(item) : item;
    return {
      ...rest,
      ...(label && { label: literal(label) }),
      ...(sublabel && { sublabel: literal(sublabel) }),
      ...(submenu && { submenu: Array.isArray(submenu) ? inSystemTerms(submenu, platform) : submenu }),
    };
  });
}

/** Windows draws no sublabels: there a row's second line goes into brackets behind its first. */
function foldSublabel({ sublabel, ...item }: MenuItem): MenuItem {
  return sublabel ? { ...item, label: `${item.label ?? ''} (${sublabel})` } : item;
}

/** A single "&" would name the letter after it as the row's key, and not be drawn. */
export function literal(text: string): string {
  return text.replaceAll('&', '&&');
}
