import { useEffect, useMemo, useRef, useState } from 'react';
import { motionAllowed } from '../../kit/look/motion.ts';
import { useExpandedGroups } from '../../kit/page/preferences.ts';
import { useStableActions } from '../../kit/page/use-stable-actions.ts';
import type { TodoTree } from '../model/todo-tree.ts';

const GROUP_OPEN_MS = 260;
const GROUP_CLOSE_MS = 220;

export type FoldMotion = 'in' | 'out';

export interface GroupFolds {
  /** Whose steps are drawn, also while they leave. */
  expanded: ReadonlySet<string>;
  /** Whose steps are on their way in or out. */
  motions: ReadonlyMap<string, FoldMotion>;
  isOpen: (id: string) => boolean;
  open: (id: string) => void;
  close: (id: string) => void;
}

/** Which to-dos show their steps. */
export function useGroupFolds({ childrenOf }: Pick<TodoTree, 'childrenOf'>): GroupFolds {
  const [stored, store] = useExpandedGroups();
  const expanded = useMemo(() => new Set(stored), [stored]);
  const [motions, setMotions] = useState<ReadonlyMap<string, FoldMotion>>(new Map());
  const [timers] = useState(() => new Map<string, ReturnType<typeof setTimeout>>());
  const isOpen = (id: string) => expanded.has(id) && motions.get(id) !== 'out';

  // The end of a motion comes later, when others may have been folded.
  const latest = useRef(stored);
  useEffect(() => {
    latest.current = stored;
  }, [stored]);
  useEffect(() => () => timers.forEach(clearTimeout), [timers]);

  /** What isn't a parent any more is forgotten on the way. */
  function keep(change: (ids: readonly string[]) => readonly string[], opened?: string) {
    latest.current = change(latest.current).filter((id) => id === opened || childrenOf.has(id));
    store(latest.current);
  }

  function move(id: string, motion: FoldMotion, ms: number, end?: () => void) {
    clearTimeout(timers.get(id));
    setMotions((before) => new Map(before).set(id, motion));
    const timer = setTimeout(() => {
      timers.delete(id);
      setMotions((before) => new Map([...before].filter(([moving]) => moving !== id)));
      end?.();
    }, ms);
    timers.set(id, timer);
  }

  const { open, close } = useStableActions({
    open(id: string) {
      if (isOpen(id)) return;
      if (!expanded.has(id)) keep((ids) => [...ids, id], id);
      if (motionAllowed()) move(id, 'in', GROUP_OPEN_MS);
    },
    close(id: string) {
      if (!isOpen(id)) return;
      const fold = () => keep((ids) => ids.filter((each) => each !== id));
      if (motionAllowed()) move(id, 'out', GROUP_CLOSE_MS, fold);
      else fold();
    },
  });

  return { expanded, motions, isOpen, open, close };
}
