/** The list over the preview in Changes and in Files, and how high the user made it: the same in every window. */
import { type KeyboardEvent, type PointerEvent, type RefObject, useEffect, useRef } from 'react';
import { isFiniteNumber } from '../../../main/conversation/values/stored-values.ts';
import { findRow } from '../../kit/lists/row-focus.ts';
import { usePersisted } from '../../kit/page/use-persisted.ts';
import { t } from '../../kit/translator.ts';
import { KEY_STEP } from './column-handle.tsx';
import styles from './list-split.module.css';

/** A list is never lower than a row. */
const LIST_ROW_MIN = 48;

export function isHeight(value: unknown): value is number | null {
  return value === null || isFiniteNumber(value);
}

export function listHeight(height: number, by: number): number {
  return Math.max(LIST_ROW_MIN, Math.round(height + by));
}

/** Until it was dragged, the list is as high as its rows, up to a part of its pane. */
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
    handle: <ListHandle list={listRef} height={height} onHeight={setHeight} />,
  };
}

interface ListHandleProps {
  list: RefObject<HTMLElement | null>;
  height: number | null;
  /** None for the height of the rows. */
  onHeight: (height: number | null) => void;
}

const ARROWS = new Map([
  ['ArrowUp', -KEY_STEP],
  ['ArrowDown', KEY_STEP],
]);

function ListHandle({ list, height: chosen, onHeight }: ListHandleProps) {
  const drawnHeight = () => list.current?.offsetHeight ?? 0;

  function press({ button, clientY: start, currentTarget: handle, pointerId }: PointerEvent<HTMLElement>) {
    if (button !== 0) return;
    const height = drawnHeight();
    handle.setPointerCapture(pointerId);
    handle.onpointermove = ({ clientY }) => onHeight(listHeight(height, clientY - start));
    handle.onlostpointercapture = () => {
      handle.onpointermove = null;
    };
  }

  function arrow(event: KeyboardEvent) {
    const by = ARROWS.get(event.key);
    if (by === undefined) return;
    event.preventDefault();
    onHeight(listHeight(drawnHeight(), by));
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule can't be moved
    <div
      className={styles.handle}
      role="separator"
      aria-orientation="horizontal"
      aria-label={t('agent.changes-pane.resize-list')}
      aria-valuenow={chosen ?? undefined}
      tabIndex={0}
      onPointerDown={press}
      onKeyDown={arrow}
      onDoubleClick={() => onHeight(null)}
    />
  );
}
