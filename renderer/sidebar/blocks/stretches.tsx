/**
 * A list that may hold thousands of rows, among others in one scrolling column. It is drawn in stretches, and those
 * far from sight are only the room that they take.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { inBatches } from '../../../main/base/values/batches.ts';
import styles from './stretches.module.css';

/** A row and the gap after it, in pixels. */
export const ROW_STEP = 33;
const STRETCH = 30;
const AHEAD = '400px';

interface StretchesProps<Item> {
  items: readonly Item[];
  children: (item: Item) => ReactNode;
}

export function Stretches<Item>({ items, children: draw }: StretchesProps<Item>) {
  return (
    <>
      {items.slice(0, STRETCH).map(draw)}
      {inBatches(items.slice(STRETCH), STRETCH).map((stretch, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a stretch is a place in the list, whatever stands there
        <Stretch key={place} items={stretch}>
          {draw}
        </Stretch>
      ))}
    </>
  );
}

function Stretch<Item>({ items, children: draw }: StretchesProps<Item>) {
  const box = useRef<HTMLDivElement>(null);
  const [isNear, setNear] = useState(false);

  useEffect(() => {
    const element = box.current;
    if (!element) return;
    const sight = new IntersectionObserver(
      // The row that has the focus stays, however far it is scrolled away.
      (changes) => setNear(changes.at(-1)?.isIntersecting || element.contains(document.activeElement)),
      { root: element.closest('[data-scrolls]'), rootMargin: AHEAD },
    );
    sight.observe(element);
    return () => sight.disconnect();
  }, []);

  return (
    <div
      ref={box}
      className={styles.stack}
      style={isNear ? undefined : { height: items.length * ROW_STEP - 1 }}
    >
      {isNear && items.map(draw)}
    </div>
  );
}

/** Rows, one under the other. */
export function Stack({ children }: { children: ReactNode }) {
  return <div className={styles.stack}>{children}</div>;
}
