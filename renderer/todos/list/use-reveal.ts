import { useEffect, useRef, useState } from 'react';
import type { TodoList } from './use-todo-list.ts';

interface RevealOptions {
  list: Pick<TodoList, 'order' | 'blocks'>;
  /** Where the page is. */
  selectedId: string | undefined;
  currentId: string | undefined;
  onSelect: (id: string) => void;
}

/** Brings rows into view that moved or have only just come. */
export function useReveal({ list, selectedId, currentId, onSelect }: RevealOptions) {
  const { order, blocks } = list;
  /** The rows themselves fill it: they know how high they are. */
  const revealNow = useRef<(id: string) => void>(undefined);
  const [wanted, setWanted] = useState<{ id: string; select: boolean; from?: string }>();

  useEffect(() => {
    if (!wanted) return;
    // Listed late or never, it doesn't take the page from where the user has gone meanwhile.
    const isElsewhere = selectedId !== wanted.from && selectedId !== wanted.id;
    if (!isElsewhere && !order.includes(wanted.id)) return;
    setWanted(undefined);
    if (isElsewhere) return;
    if (wanted.select) onSelect(wanted.id);
    revealNow.current?.(wanted.id);
  }, [wanted, order, selectedId, onSelect]);

  // Given another day, the current row may go to another block, out of sight.
  const block = blocks?.find(({ todos }) => todos.some(({ id }) => id === currentId))?.key;
  const last = useRef({ currentId, block });
  useEffect(() => {
    const before = last.current;
    last.current = { currentId, block };
    const hasMoved = before.block !== undefined && block !== undefined && before.block !== block;
    if (hasMoved && currentId !== undefined && before.currentId === currentId) revealNow.current?.(currentId);
  }, [currentId, block]);

  return {
    revealNow,
    /** As soon as the list holds it. */
    reveal: (id: string) => setWanted({ id, select: false, from: selectedId }),
    revealNew: (id: string) => setWanted({ id, select: true, from: selectedId }),
  };
}
