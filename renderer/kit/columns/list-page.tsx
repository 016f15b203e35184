import { type ReactNode, use } from 'react';
import { ColumnHandle } from './column-handle.tsx';
import { ListDividerContext } from './columns-context.ts';
import { DETAIL_COLUMN } from './detail-scroll.ts';
import styles from './list-page.module.css';

interface ListPageProps {
  /** The name of the edge between the two, for assistive technology. */
  resizeLabel: string;
  list: ReactNode;
  /** What is selected in the list. */
  children: ReactNode;
}

/**
 * A section with a list, and beside it what is selected there. It is this alone that is drawn anew while the frame
 * changes the width of the list.
 */
export function ListPage({ resizeLabel, list, children }: ListPageProps) {
  const divider = use(ListDividerContext);
  return (
    <div className={styles.page}>
      <div className={styles.list} style={{ width: divider?.value }}>
        {list}
        {divider && <ColumnHandle edge="list" label={resizeLabel} divider={divider} />}
      </div>
      <div {...DETAIL_COLUMN} className={styles.detail}>
        {children}
      </div>
    </div>
  );
}
