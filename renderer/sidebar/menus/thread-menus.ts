/** What a right-click offers for one thread, for several, and for a section's heading. */
import type { ThreadSection } from '../../../main/shell/thread-order/thread-order.ts';
import { MAX_MENU_ITEMS, type MenuEntry, type MenuItem } from '../../../main/shell/windows/window-records.ts';
import { joinGroups, pinItem } from '../../kit/menus/menu-items.ts';
import { t } from '../../kit/translator.ts';
import type { ThreadEntry } from '../threads/thread-entries.ts';
import { groupWithRoot, newestFirst, PINNED, sectionGroup, THREADS } from '../threads/tree-groups.ts';
import type { Tree } from '../threads/use-thread-lists.ts';

export const MOVE = 'move:';
export const NEW_SECTION = 'move:new';

export function threadMenu(entry: ThreadEntry, tree: Tree | undefined, mayBecomeMain: boolean): MenuEntry[] {
  const headsTree = topLevelOf([entry], tree).length > 0;
  // The flat list of conversations doesn't follow pins.
  const offersPins = tree !== undefined || entry.kind === 'chat';
  return joinGroups([
    [
      { id: 'tab', label: t('sidebar.open-tab') },
      { id: 'window', label: t('sidebar.open-window') },
    ],
    [
      ...(offersPins && (headsTree || entry.pinned) ? [pinItem([entry])] : []),
      ...(tree && headsTree ? [moveItem(tree.sections, groupOf(entry.id, tree))] : []),
      { id: 'rename', label: t('sidebar.rename-thread') },
      ...(headsTree ? [] : [{ id: 'detach', label: t('sidebar.detach-thread') }]),
    ],
    mayBecomeMain ? [{ id: 'set-main', label: t('main-chat.set') }] : [],
    entry.kind === 'computer' ? [] : [deleteItem(t('sidebar.delete-conversation'))],
  ]);
}

/** The menu of several picked threads: only what can be done with every one of them. */
export function pickedMenu(picked: readonly ThreadEntry[], tree: Tree | undefined): MenuEntry[] {
  const count = picked.length;
  const heads = topLevelOf(picked, tree).length;
  return joinGroups([
    heads === count ? [pinItem(picked), ...(tree ? [moveItem(tree.sections)] : [])] : [],
    heads === 0 ? [{ id: 'detach', label: t('sidebar.detach-threads', { count }) }] : [],
    [deleteItem(t('sidebar.delete-topics', { count }))],
  ]);
}

export const SECTION_MENU: MenuEntry[] = [
  { id: 'rename', label: t('sidebar.rename-section') },
  { id: 'delete', label: t('sidebar.delete-section') },
];

/**
 * The sections to move a thread to. One entry too many would keep the whole menu from opening: the oldest give way,
 * and take drops still.
 */
export function moveItem(sections: readonly ThreadSection[], current?: string): MenuItem {
  const to = (group: string, label: string) => (group === current ? [] : [{ id: MOVE + group, label }]);
  const before = to(PINNED, t('sidebar.group-pinned'));
  const after: MenuEntry[] = [
    ...to(THREADS, t('sidebar.group-threads')),
    { separator: true },
    { id: NEW_SECTION, label: t('sidebar.new-section') },
  ];
  const own = newestFirst(sections)
    .flatMap(({ id, name }) => to(sectionGroup(id), name))
    .slice(0, MAX_MENU_ITEMS - before.length - after.length);
  return { id: 'move', label: t('sidebar.move-to'), submenu: [...before, ...own, ...after] };
}

function deleteItem(label: string): MenuItem {
  return { id: 'delete', label, accelerator: 'Backspace' };
}

function topLevelOf(entries: readonly ThreadEntry[], tree: Tree | undefined): readonly ThreadEntry[] {
  if (!tree) return entries;
  const roots = new Set(tree.trees.map(({ root }) => root.id));
  return entries.filter(({ id }) => roots.has(id));
}

function groupOf(id: string, { groups }: Tree): string {
  return groupWithRoot(groups, id)?.key ?? THREADS;
}
