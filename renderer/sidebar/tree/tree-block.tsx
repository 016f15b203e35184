/*
 * Draws one root with the threads under it, or just the root's row if there are none. Whether the
 * threads show, and how many, is read from the TreeView that the sidebar passes down; the block
 * keeps no state of its own. Clicks on the chevron and arrow keys on the root are caught on the
 * way down and sent to commands.fold, and the new state comes back through view.folded.
 */
import type { KeyboardEvent, MouseEvent } from 'react';
import { t } from '../../kit/translator.ts';
import { Fold } from '../blocks/fold.tsx';
import { TreeMoreRow } from '../blocks/more-rows.tsx';
import { Stretches } from '../blocks/stretches.tsx';
import { ThreadRow, useRowSurroundings } from '../rows/thread-row.tsx';
import { cutThreads } from '../threads/list-cuts.ts';
import { rowsOfTree, type ThreadTree } from '../threads/thread-trees.ts';
import styles from './tree.module.css';

/** How the user has opened the tree, and what is new in it. */
export interface TreeView {
  open: readonly string[];
  folded: readonly string[];
  /** The groups and roots whose lists are shown past their cut. */
  expanded: ReadonlySet<string>;
  toggle: (key: string) => void;
  arrived: readonly string[];
}

/**
 * The prefix keeps a root's key apart from group keys in the same folded list: root a1 becomes
 * tree:a1.
 */
export function treeFold(rootId: string): string {
  return `tree:${rootId}`;
}

/** A root and the threads under it. */
export function TreeBlock({ tree, view }: { tree: ThreadTree; view: TreeView }) {
  const { commands } = useRowSurroundings();
  const { root, threads } = tree;
  const arrived = view.arrived.includes(root.id);
  // Returned without the data-tree wrapper or a fold, as there is nothing to fold.
  if (threads.length === 0) return <ThreadRow entry={root} place="root" arrived={arrived} />;

  const key = treeFold(root.id);
  const isOpen = !view.folded.includes(key);
  // Looked up by the bare root id, unlike the fold above; the toggle further down must use the
  // same id.
  const isExpanded = view.expanded.has(root.id);
  const cut = cutThreads(threads, view.open);

  function foldByChevron(event: MouseEvent) {
    if (!(event.target instanceof Element && event.target.closest('[data-fold]'))) return;
    // Stopped in the capture phase, the click never reaches the row, so folding doesn't also act
    // as a click on the thread.
    event.stopPropagation();
    commands.fold(key);
  }

  function foldByKey(event: KeyboardEvent) {
    // Keys pressed on a thread under the root, or on something inside a row, pass through
    // untouched.
    const isOnRoot = event.target === event.currentTarget.firstElementChild;
    // An open tree reacts only to the left arrow and a closed one only to the right, so the other
    // arrow stays free for other handlers.
    if (!isOnRoot || event.key !== (isOpen ? 'ArrowLeft' : 'ArrowRight')) return;
    event.preventDefault();
    commands.fold(key);
  }

  return (
    <div
      className={styles.tree}
      data-tree={root.id}
      onClickCapture={foldByChevron}
      onKeyDownCapture={foldByKey}
    >
      <ThreadRow
        entry={root}
        place="root"
        arrived={arrived}
        fold={{ open: isOpen, rows: rowsOfTree(tree) }}
      />
      <Fold open={isOpen}>
        <Stretches items={isExpanded ? threads : cut.shown}>
          {(thread) => (
            <ThreadRow
              key={thread.id}
              entry={thread}
              place="kid"
              arrived={view.arrived.includes(thread.id)}
            />
          )}
        </Stretches>
        {cut.hidden > 0 && (
          <TreeMoreRow
            sub
            cut={cut}
            label={t('sidebar.more-threads', { count: cut.hidden })}
            expanded={isExpanded}
            onToggle={() => view.toggle(root.id)}
          />
        )}
      </Fold>
    </div>
  );
}
