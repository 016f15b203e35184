/** Where a dragged root would land, and which place in the user's order that is. */
import { dropPlace } from '../../kit/status/thread-order.ts';
import { orderValueOf } from '../threads/thread-trees.ts';
import { groupWithRoot, type TreeGroup } from '../threads/tree-groups.ts';

export type DropTarget =
  | { kind: 'into'; group: string; heading: HTMLElement }
  | {
      kind: 'line';
      group: TreeGroup;
      anchor: string;
      after: boolean;
      line: { left: number; y: number; width: number };
    };

/**
 * Headings are tried first, then rows; anything else under the pointer, or a group or root no
 * longer in the list, gives undefined.
 */
export function targetAt(x: number, y: number, groups: readonly TreeGroup[]): DropTarget | undefined {
  const element = document.elementFromPoint(x, y);
  const heading = element?.closest<HTMLElement>('[data-group]');
  if (heading) {
    const group = groups.find(({ key }) => key === heading.dataset.group);
    return group && { kind: 'into', group: group.key, heading };
  }

  const row = element?.closest<HTMLElement>('[data-thread]');
  if (!row) return undefined;
  // A root without threads has no data-tree element around it, so its row serves as the block.
  const block = row.closest<HTMLElement>('[data-tree]') ?? row;
  const anchor = block.dataset.tree ?? row.dataset.thread;
  const group = anchor === undefined ? undefined : groupWithRoot(groups, anchor);
  if (!anchor || !group) return undefined;
  const { left, top, width, height } = row.getBoundingClientRect();
  // A thread under a root stands for its whole tree.
  const after = row.dataset.thread !== anchor || y > top + height / 2;
  // For a lone root at top 100 with height 30, a pointer at 110 puts the line at 100, and one at
  // 120 puts it at 130. Past a root with threads it goes below the whole block.
  const line = { left, width, y: after ? block.getBoundingClientRect().bottom : top };
  return { kind: 'line', group, anchor, after, line };
}

/** Where a drop would put the root; none where it would stay as it stands. */
export function placeAt(
  group: TreeGroup,
  id: string,
  anchor: string,
  after: boolean,
  now: number,
): number | undefined {
  const roots = group.trees.map(({ root }) => root);
  const others = roots.filter((root) => root.id !== id);
  // Not found if the anchor is the dragged root itself or has left the group.
  const beside = others.findIndex((root) => root.id === anchor);
  const landing = beside + (after ? 1 : 0);
  // With roots A, B, C and B dragged to after A, landing is 1, where B already stands, so nothing
  // moves. After C, landing is 2 and C is the neighbour above.
  if (beside < 0 || roots[landing]?.id === id) return undefined;
  // At either end of the group one neighbour is undefined.
  const [above, below] = [others[landing - 1], others[landing]];
  return dropPlace(above && orderValueOf(above), below && orderValueOf(below), now);
}
