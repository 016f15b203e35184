/*
 * Lays out a conversation under a toolbar with its title and, while its panel has an active tab,
 * that panel with it. The measured width, the open state and the split preferences go into
 * placeColumn, whose result decides whether the panel stands beside the chat or lies over it, and
 * also where the divider goes. Which tab is active belongs to the caller: the toggle only asks for
 * a change through the panel's own callbacks.
 */
import { type ReactNode, useState } from 'react';
import { Toolbar } from '../../kit/columns/toolbar.tsx';
import { usePageTitle } from '../../kit/page/page-title.tsx';
import { placeColumn, splitDivider, useSplitPrefs } from '../../kit/right-column/column-placement.ts';
import { ColumnToggle } from '../../kit/right-column/column-toggle.tsx';
import { type OpenedTabs, RightPanel } from '../../kit/right-column/right-panel.tsx';
import { useElementWidth } from '../../kit/right-column/use-element-width.ts';
import styles from './chat-page.module.css';

export interface ChatPanel extends OpenedTabs {
  /** Closes the panel, which may keep its tabs. */
  onDismiss: () => void;
}

interface ChatPageProps {
  title: string;
  panel?: ChatPanel;
  children: ReactNode;
}

/** A conversation, with a panel for what was opened from it. */
export function ChatPage({ title, panel, children }: ChatPageProps) {
  usePageTitle(title);
  // The element is kept in state and not in a ref object, so its arrival causes a render in which
  // it can be measured.
  const [page, setPage] = useState<HTMLElement | null>(null);
  const width = useElementWidth(page);
  const [prefs, setPrefs] = useSplitPrefs();
  // Tabs without an active one count as closed, so a panel can keep its tabs while it is not
  // drawn.
  const isOpen = panel?.active !== undefined;
  const placement = placeColumn(width, isOpen, prefs, true);

  function toggle() {
    // Reopening brings the last tab of the list to the front; with an empty list the toggle does
    // nothing.
    const last = panel?.tabs.at(-1);
    if (isOpen) panel?.onDismiss();
    else if (last) panel?.onPick(last.key);
  }

  return (
    <div ref={setPage} className={styles.page}>
      <div className={styles.chat} data-beside={placement.beside || undefined}>
        <Toolbar actions={panel && <ColumnToggle open={isOpen} onToggle={toggle} />}>
          <h2 title={title}>{title}</h2>
        </Toolbar>
        {children}
      </div>
      {isOpen && width > 0 && (
        <RightPanel
          views={[]}
          onView={() => {}}
          opened={panel}
          overlay={!placement.beside}
          divider={splitDivider(placement, prefs, setPrefs, true)}
          onClose={panel.onDismiss}
        />
      )}
    </div>
  );
}
