/** The list over the preview in Changes and in Files, and how high the user made it: the same in every window. */
import { type RefObject, useEffect, useRef, useState } from 'react';
import { isFiniteNumber } from '../../../main/base/values/stored-values.ts';
import { findRow } from '../lists/row-focus.ts';
import { usePersisted } from '../page/use-persisted.ts';
import { t } from '../translator.ts';
import { EdgeHandle } from './edge-handle.tsx';
import styles from './list-split.module.css';

/** A list is never lower than a row. */
const LIST_ROW_MIN = 48;

function isHeight(value: unknown): value is number | null {
  return value === null || isFiniteNumber(value);
}

function listHeight(height: number, by: number): number {
  return Math.max(LIST_ROW_MIN, Math.round(height + by));
}

/** How high a list is above its detail: until it was dragged, as high as its rows, up to a part of its pane. */
export function useListSplit(selectedId: string | undefined) {
  const [height, setHeight] = usePersisted('noriva.agent.fileListHeight', null, isHeight);
  const listRef = useRef<HTMLDivElement>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a lower list may have lost sight of the row
  useEffect(() => {
    if (listRef.current && selectedId !== undefined) {
      findRow(listRef.current, selectedId)?.scrollIntoView({ block: 'nearest' });
    }
  }, [height, selectedId]);

  return {
    listRef,
    listClass: height === null ? styles.list : `${styles.list} ${styles.sized}`,
    style: height === null ? undefined : { height },
    handle: <ListHandle list={listRef} onHeight={setHeight} />,
  };
}

interface ListHandleProps {
  list: RefObject<HTMLElement | null>;
  /** None for the height of the rows. */
  onHeight: (height: number | null) => void;
}

function ListHandle({ list, onHeight }: ListHandleProps) {
  const drawnHeight = () => list.current?.offsetHeight ?? 0;
  const [value, setValue] = useState({ now: LIST_ROW_MIN, min: LIST_ROW_MIN, max: LIST_ROW_MIN });
  useEffect(() => {
    const rows = list.current;
    if (!rows) return;
    const sizes = new ResizeObserver(() =>
      setValue({ now: rows.offsetHeight, min: LIST_ROW_MIN, max: (rows.parentElement ?? rows).clientHeight }),
    );
    sizes.observe(rows);
    return () => sizes.disconnect();
  }, [list]);

  return (
    <div className={styles.edge}>
      <EdgeHandle
        lies="horizontal"
        label={t('agent.changes-pane.resize-list')}
        value={value}
        onHold={() => {
          const height = drawnHeight();
          return (distance) => onHeight(listHeight(height, distance));
        }}
        onStep={(by) => onHeight(listHeight(drawnHeight(), by))}
        onReset={() => onHeight(null)}
      />
    </div>
  );
}
