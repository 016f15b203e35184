/** The sidebar's threads in the forms in which they are drawn. Each is made again only when its sources changed. */
import { useMemo } from 'react';
import { PROPOSALS } from '../../../main/account/feature-flags.ts';
import type { ThreadSection } from '../../../main/shell/thread-order/thread-order.ts';
import { useListedComputerSessions } from '../../conversation/chains/computer-sessions.tsx';
import { useSame } from '../../kit/data/use-same.ts';
import { useExperiments } from '../../kit/status/experiments.ts';
import { useThreadOrder } from '../../kit/status/thread-order.ts';
import type { SidebarInputs } from '../inputs.ts';
import { type ShownThreads, shownThreads } from './on-screen.ts';
import { arranged, type ThreadEntry, threadEntries } from './thread-entries.ts';
import { type ThreadTree, threadTrees } from './thread-trees.ts';
import { type TreeGroup, treeGroups } from './tree-groups.ts';

export interface ThreadLists {
  /**
   * In the order of the sources: main chat, topics, conversations, computer sessions. A user's own
   * place is only a field here; sorting by it is left to the trees.
   */
  entries: readonly ThreadEntry[];
  shown: ShownThreads;
  /** Where threads stand as one tree instead of two flat lists. */
  tree?: Tree;
}

export interface Tree {
  /**
   * Includes the main chat's tree, which `groups` leaves out.
   */
  trees: readonly ThreadTree[];
  groups: readonly TreeGroup[];
  /**
   * Includes sections that hold no thread, which have no group.
   */
  sections: readonly ThreadSection[];
}

export function useThreadLists(inputs: SidebarInputs): ThreadLists {
  const { main, topics, conversations, workingTopics: working } = inputs;
  const isTree = useExperiments().flags[PROPOSALS] === true;
  const order = useThreadOrder();
  const computerSessions = useListedComputerSessions();
  // `open` is a dependency of the entries below, so it must stay the same array while the same
  // threads are open.
  const shown = useSame(shownThreads(inputs, main?.id));
  const { open } = shown;

  const unordered = useMemo(() => {
    const onScreen = (id: string) => open.includes(id);
    return threadEntries({ main, topics, conversations, onScreen, computerSessions, working });
  }, [main, topics, conversations, open, computerSessions, working]);
  // Kept apart from the step above, so that moving a thread doesn't gather all the sources again.
  const entries = useMemo(() => arranged(unordered, order), [unordered, order]);

  const { sections } = order;
  const tree = useMemo(() => {
    // `usePick` also reads an absent tree as the flat lists, where only topics can be picked.
    if (!isTree) return undefined;
    const trees = threadTrees(entries);
    return { trees, groups: treeGroups(trees, sections), sections };
  }, [isTree, entries, sections]);

  // `usePick` has this object as a dependency, and a new one on every render would make it prune
  // its pick each time.
  return useMemo(() => ({ entries, shown, tree }), [entries, shown, tree]);
}
