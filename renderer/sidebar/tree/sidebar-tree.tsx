/** All threads as one tree: the main chat's on top, then each group under its heading. */
import { memo, useMemo, useState } from 'react';
import { t } from '../../kit/translator.ts';
import { Fold } from '../blocks/fold.tsx';
import { SubHeader } from '../blocks/headers.tsx';
import { TreeMoreRow } from '../blocks/more-rows.tsx';
import { GroupSignal } from '../blocks/signal.tsx';
import { Stretches } from '../blocks/stretches.tsx';
import { NewThreadMenuRow } from '../menus/new-thread-menus.tsx';
import { MainChatRow } from '../rows/main-chat-row.tsx';
import { useRowSurroundings } from '../rows/thread-row.tsx';
import { cutTrees } from '../threads/list-cuts.ts';
import type { ThreadEntry } from '../threads/thread-entries.ts';
import { rowsOfTree } from '../threads/thread-trees.ts';
import { sectionOfGroup, type TreeGroup } from '../threads/tree-groups.ts';
import type { Tree } from '../threads/use-thread-lists.ts';
import { TreeBlock, type TreeView } from './tree-block.tsx';
import { useArrivals } from './use-arrivals.ts';

interface SidebarTreeProps {
  entries: readonly ThreadEntry[];
  tree: Tree;
  /** The rows that no cut may hide. */
  open: readonly string[];
  /**
   * Holds group keys as they are and tree keys as made by treeFold. What isn't listed is open.
   */
  folded: readonly string[];
}

/**
 * Shared by every mount as the starting value, so it must not be changed in place; toggle builds a
 * new set instead.
 */
const NOTHING: ReadonlySet<string> = new Set();

export const SidebarTree = memo(function SidebarTree({ entries, tree, open, folded }: SidebarTreeProps) {
  const { picked } = useRowSurroundings();
  // Group keys and root ids share this one set. It lives in the component's state, so it starts
  // empty again after a remount.
  const [expanded, setExpanded] = useState(NOTHING);
  // Takes the key out if it is there and adds it if not. React needs a new set to notice the
  // change.
  const toggle = (key: string) =>
    setExpanded(
      new Set(expanded.has(key) ? [...expanded].filter((each) => each !== key) : [...expanded, key]),
    );
  // A new object at each render, so nothing below should use the view as a whole as a memo
  // dependency.
  const view: TreeView = { open, folded, expanded, toggle, arrived: useArrivals(entries) };
  // Without a tree whose root is the main chat, MainChatRow stands in its place, so the top of the
  // sidebar isn't left empty.
  const mains = tree.trees.filter(({ root }) => root.main);
  return (
    <>
      {mains.length === 0 && <MainChatRow dimmed={picked.size > 0} />}
      {mains.map((each) => (
        <TreeBlock key={each.root.id} tree={each} view={view} />
      ))}
      <hr />
      <NewThreadMenuRow />
      {tree.groups.map((group) => (
        <Group key={group.key} group={group} view={view} />
      ))}
    </>
  );
});

/**
 * Folding and expanding are separate: folding goes out through commands and comes back in
 * view.folded, while expanding past the cut stays in SidebarTree's state.
 */
function Group({ group: { key, title, trees }, view }: { group: TreeGroup; view: TreeView }) {
  const { commands } = useRowSurroundings();
  const isOpen = !view.folded.includes(key);
  const isExpanded = view.expanded.has(key);
  // Depends on view.open rather than on view, which is new each time and would defeat the memo.
  // The cut is worked out even while the group is expanded, because the row that toggles it needs
  // the hidden count.
  const cut = useMemo(() => cutTrees(trees, view.open), [trees, view.open]);
  // A group without a section gets no context menu.
  const section = sectionOfGroup(key);
  return (
    <>
      <SubHeader
        group={key}
        title={title}
        open={isOpen}
        signal={!isOpen && <GroupSignal entries={trees.flatMap(rowsOfTree)} />}
        onFold={() => commands.fold(key)}
        onContextMenu={section ? () => commands.showSectionMenu(section, title) : undefined}
      />
      <Fold open={isOpen}>
        <Stretches items={isExpanded ? trees : cut.shown}>
          {(tree) => <TreeBlock key={tree.root.id} tree={tree} view={view} />}
        </Stretches>
        {cut.hidden > 0 && (
          <TreeMoreRow
            cut={cut}
            label={t('sidebar.show-more', { count: cut.hidden })}
            expanded={isExpanded}
            onToggle={() => view.toggle(key)}
          />
        )}
      </Fold>
    </>
  );
}
