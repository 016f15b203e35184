/** The two frames of a conversation of either kind: a page in the window's middle, or a pane beside something else. */
import type { ComponentProps, ReactNode } from 'react';
import { COMPANION_PANE_ID } from '../../kit/detail-head/ask-pane.ts';
import { ColumnToggle } from '../../kit/right-column/column-toggle.tsx';
import { RightPanel } from '../../kit/right-column/right-panel.tsx';
import { MainChatNoticeLine } from '../main-chat/main-chat-notice-line.tsx';
import styles from './conversation-page.module.css';
import type { RightColumn } from './use-right-column.ts';

interface FrameProps {
  label: string;
  /** For the element around the conversation: its `ref`, and what takes dropped files. */
  root?: Omit<ComponentProps<'div'>, 'className' | 'children'>;
  /** The head, what scrolls under it, and what lies over both. */
  children: ReactNode;
}

interface ConversationPageProps<View extends string> extends FrameProps {
  column: RightColumn<View>;
  /** What the column's chosen view holds. */
  ownView?: ReactNode;
}

export function ConversationPage<View extends string>(props: ConversationPageProps<View>) {
  const { label, root, column, ownView, children } = props;
  return (
    <section ref={column.setPage} className={styles.page} aria-label={label}>
      <div
        {...root}
        data-chat-view
        className={styles.conversation}
        data-beside={column.isBeside || undefined}
      >
        {children}
        <MainChatNoticeLine />
      </div>
      {column.isOpen && (
        <RightPanel
          views={column.views}
          view={column.view}
          onView={column.showOwn}
          opened={column.tabs}
          overlay={!column.isBeside}
          divider={column.divider}
          onClose={column.fold}
        >
          {ownView}
        </RightPanel>
      )}
    </section>
  );
}

export function ConversationPane({ label, root, children }: FrameProps) {
  return (
    <section id={COMPANION_PANE_ID} className={styles.page} aria-label={label}>
      <div {...root} data-chat-view className={styles.conversation}>
        {children}
      </div>
    </section>
  );
}

/** The button of the page's head that opens and folds the right column. */
export function RightColumnToggle({ column }: { column: Pick<RightColumn<string>, 'isOpen' | 'toggle'> }) {
  return column.toggle ? <ColumnToggle open={column.isOpen} onToggle={column.toggle} /> : null;
}
