/** What the context menus of the lists have in common. The core draws them; the page gets the id of what was chosen. */
import { MAX_LABEL, type MenuEntry, type MenuItem } from '../../../main/shell/windows/window-records.ts';
import { language, t } from '../translator.ts';

/** The groups as one menu, with a line between two that aren't empty. */
export function joinGroups(groups: readonly (readonly MenuEntry[])[]): MenuEntry[] {
  return groups
    .filter((group) => group.length > 0)
    .flatMap((group, place) => (place === 0 ? group : [{ separator: true } as const, ...group]));
}

/** Menus begin every word with a capital. */
export function titleCase(label: string): string {
  return label.replace(/(?<=^|\s)\p{Ll}/gu, (letter) => letter.toLocaleUpperCase(language));
}

export function pinItem(selected: readonly { pinned?: boolean }[]): MenuItem {
  const allPinned = selected.length > 0 && selected.every(({ pinned }) => pinned);
  return allPinned ? { id: 'unpin', label: t('menu.ctx.unpin') } : { id: 'pin', label: t('menu.ctx.pin') };
}

export const OPEN_ELSEWHERE: readonly MenuItem[] = [
  { id: 'open:tab', label: t('menu.ctx.open-tab') },
  { id: 'open:window', label: t('menu.ctx.open-window') },
];

export function openChoice(id: string): 'tab' | 'window' | undefined {
  if (id === 'open:tab') return 'tab';
  return id === 'open:window' ? 'window' : undefined;
}

/** Greys out an entry that can't be used now; to be spread into it. */
export function greyedUnless(isPossible: boolean): Pick<MenuItem, 'enabled'> | undefined {
  return isPossible ? undefined : { enabled: false };
}

/** A label that the system takes: one that is too long, or empty, would keep the whole menu from opening. */
export function menuLabel(text: string, untitled: string): string {
  const label = text.trim() || untitled;
  return label.length > MAX_LABEL ? `${label.slice(0, MAX_LABEL - 1).trimEnd()}…` : label;
}
