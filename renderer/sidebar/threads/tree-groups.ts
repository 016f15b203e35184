/** The headings that trees stand under: Pinned, the user's own sections, and Threads for the rest. */
import type { ThreadSection } from '../../../main/shell/thread-order/thread-order.ts';
import { t } from '../../kit/translator.ts';
import type { ThreadTree } from './thread-trees.ts';

export interface TreeGroup {
  /** Also what it is folded by. */
  key: string;
  title: string;
  trees: ThreadTree[];
}

export const PINNED = 'pinned';
export const THREADS = 'threads';
const SECTION = 'section:';

/** The tree's groups, without the main chat's tree, which stands above them all, and without any that hold nothing. */
export function treeGroups(trees: readonly ThreadTree[], sections: readonly ThreadSection[]): TreeGroup[] {
  const pinned: TreeGroup = { key: PINNED, title: t('sidebar.group-pinned'), trees: [] };
  const rest: TreeGroup = { key: THREADS, title: t('sidebar.group-threads'), trees: [] };
  const own = new Map<string | undefined, TreeGroup>(
    newestFirst(sections).map(({ id, name }) => [id, { key: sectionGroup(id), title: name, trees: [] }]),
  );
  for (const tree of trees) {
    const { root } = tree;
    if (!root.main) (root.pinned ? pinned : (own.get(root.section) ?? rest)).trees.push(tree);
  }
  return [pinned, ...own.values(), rest].filter((group) => group.trees.length > 0);
}

export function newestFirst(sections: readonly ThreadSection[]): ThreadSection[] {
  return sections.toSorted((one, other) => other.place - one.place);
}

export function sectionGroup(sectionId: string): string {
  return SECTION + sectionId;
}

/** The id of the user's section, where the group is one. */
export function sectionOfGroup(key: string): string | undefined {
  return key.startsWith(SECTION) ? key.slice(SECTION.length) : undefined;
}

export function groupWithRoot(groups: readonly TreeGroup[], id: string): TreeGroup | undefined {
  return groups.find(({ trees }) => trees.some(({ root }) => root.id === id));
}
