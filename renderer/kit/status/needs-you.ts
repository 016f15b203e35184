import { useMemo } from 'react';
import type { NeedsYouItem } from '../../../main/shell/attention/needs-you-item.ts';
import { useApi } from '../api.tsx';
import { useCoreState } from './core-state.ts';

/** The same list every time, so that nothing is drawn anew for it. */
const NOTHING: NeedsYouItem[] = [];

export function useNeedsYou(): number {
  const { needsYou } = useApi();
  return useCoreState('needs-you', needsYou, 0);
}

export function useNeedsYouList(): NeedsYouItem[] {
  const { needsYou } = useApi();
  return useCoreState('needs-you-list', { get: needsYou.list, onChange: needsYou.onListChange }, NOTHING);
}

export function useNeedsYouCounts() {
  const items = useNeedsYouList();
  return useMemo(() => needsYouCounts(items), [items]);
}

/** To-dos, and everything that an agent waits for. */
export function needsYouCounts(items: readonly NeedsYouItem[]): { todos: number; agents: number } {
  const todos = items.filter(({ kind }) => kind === 'todo').length;
  return { todos, agents: items.length - todos };
}
