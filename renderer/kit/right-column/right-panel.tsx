import type { ReactNode } from 'react';
import { type ColumnDivider, ColumnHandle } from '../columns/column-handle.tsx';
import { IconButton } from '../controls/icon-button.tsx';
import { t } from '../translator.ts';
import styles from './right-column.module.css';
import { type ViewTab, ViewTabs } from './view-tabs.tsx';

/** What was opened beside a chat, each in a tab of its own. */
export interface OpenedTabs {
  tabs: readonly { key: string; label: ReactNode }[];
  /** The tab in front; without one the page's own views are shown. */
  active?: string;
  onPick: (key: string) => void;
  onClose: (key: string) => void;
  body?: ReactNode;
}

interface RightPanelProps<View extends string> {
  /** The page's own. */
  views: readonly (ViewTab & { value: View })[];
  view?: View;
  onView: (view: View) => void;
  opened?: OpenedTabs;
  /** The column lies over the chat. */
  overlay: boolean;
  divider: ColumnDivider;
  onClose: () => void;
  /** What the shown view holds. */
  children?: ReactNode;
}

/** The right column of a chat page. */
export function RightPanel<View extends string>(props: RightPanelProps<View>) {
  const { views, view, onView, opened, overlay, divider, onClose, children } = props;
  const openedTabs = opened?.tabs.map(({ key, label }) => ({ value: key, label, closable: true })) ?? [];

  function pick(value: string) {
    const own = views.find((each) => each.value === value);
    if (own) onView(own.value);
    else opened?.onPick(value);
  }

  return (
    <aside
      className={styles.column}
      data-overlay={overlay || undefined}
      style={{ width: divider.value }}
      aria-label={views.length > 0 ? t('agent.views.panel') : undefined}
    >
      {!overlay && <ColumnHandle edge="pane" label={t('agent.views.resize')} divider={divider} />}
      <header className={styles.head}>
        <ViewTabs
          label={t('agent.views.panel')}
          options={[...views, ...openedTabs]}
          value={opened?.active ?? view}
          onChange={pick}
          onClose={(key) => opened?.onClose(key)}
        />
        <IconButton icon="close" label={t('agent.close')} small onClick={onClose} />
      </header>
      <div className={styles.body}>{opened?.active === undefined ? children : opened.body}</div>
    </aside>
  );
}
