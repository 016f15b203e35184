import { useEffect, useMemo, useRef, useState } from 'react';
import type { InboxSortMode } from '../../../../main/library/settings/todo-settings.ts';
import type { LibraryTodo, TodoPlace } from '../../../../main/library/todos/todo.ts';
import { useApi } from '../../../kit/api.tsx';
import type { NoticeBoard } from '../../writes/use-list-notice.ts';

interface Drop {
  number: number;
  places: readonly TodoPlace[];
  /** The core has taken it over: it is held only until the list has been read again. */
  settled: boolean;
}

interface TodoOrderOptions extends Pick<NoticeBoard, 'run'> {
  rows: readonly LibraryTodo[];
  /** The account's. */
  sort: InboxSortMode;
  /** The to-dos or their sort are being read again. */
  isReading: boolean;
  readAgain: () => void;
}

/** The user's own order. A drop shows at once, and a refused one alone falls back. */
export function useTodoOrder({ rows, sort, isReading, readAgain, run }: TodoOrderOptions) {
  const { todoSettings } = useApi();
  const [drops, setDrops] = useState<readonly Drop[]>([]);
  const count = useRef(0);

  const held = useMemo(
    () => (isReading ? drops : drops.filter(({ settled }) => !settled)),
    [drops, isReading],
  );
  useEffect(() => {
    if (held.length < drops.length) setDrops(held);
  }, [held, drops]);

  const list = useMemo(() => withPlaces(rows, held), [rows, held]);
  const shownSort = held.length > 0 ? 'custom' : sort;

  /**
   * Moves to-dos. In another order also a drop that changes no number counts: it makes what is shown the user's own
   * order.
   */
  async function reorder(places: readonly TodoPlace[]) {
    if (places.length === 0 && shownSort === 'custom') return;
    const number = ++count.current;
    setDrops((before) => [...before, { number, places, settled: false }]);
    const isTaken = await run(() => todoSettings.reorder([...places]));
    if (isTaken) readAgain();
    setDrops((before) =>
      isTaken
        ? before.map((drop) => (drop.number === number ? { ...drop, settled: true } : drop))
        : before.filter((drop) => drop.number !== number),
    );
  }

  return { list, sort: shownSort, reorder };
}

function withPlaces(rows: readonly LibraryTodo[], drops: readonly Drop[]): readonly LibraryTodo[] {
  if (drops.length === 0) return rows;
  const places = new Map(drops.flatMap((drop) => drop.places).map(({ id, sortOrder }) => [id, sortOrder]));
  return rows.map((row) => {
    const sortOrder = places.get(row.id);
    return sortOrder === undefined || sortOrder === row.sortOrder ? row : { ...row, sortOrder };
  });
}
