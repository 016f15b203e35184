import { type ReactNode, useContext } from 'react';
import { DETAIL_COLUMN } from '../detail-scroll.ts';
import { ColumnHandle } from './column-handle.tsx';
import { ListDividerContext } from './columns-context.ts';
import styles from './list-page.module.css';

interface ListPageProps {
  /** The name of the edge between the two, for assistive technology. */
  resizeLabel: string;
  list: ReactNode;
  /** What is selected in the list. */
  children: ReactNode;
}

/** A section with a list, and beside it what is selected there. The frame says how wide the list is. */
export function ListPage({ resizeLabel, list, children }: ListPageProps) {
  return (
    <div className={styles.page}>
      <div className={styles.list}>
        {list}
        <ListEdge label={resizeLabel} />
      </div>
      <div {...DETAIL_COLUMN} className={styles.detail}>
        {children}
      </div>
    </div>
  );
}

/** By itself, since it is the only thing here that is drawn anew while it is dragged. */
function ListEdge({ label }: { label: string }) {
  const divider = useContext(ListDividerContext);
  return divider && <ColumnHandle edge="list" label={label} divider={divider} />;
}
