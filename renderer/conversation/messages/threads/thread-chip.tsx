import { createContext, use } from 'react';
import { AddressChip } from './address-chip.tsx';
import type { ThreadChips } from './recipient-state.ts';

/** Given by a feed in which a thread that a message names can be opened. */
export const ThreadChipContext = createContext<ThreadChips | undefined>(undefined);

/** A thread that words name. `name` is what it was called then. */
export function ThreadChip({ sessionId, name }: { sessionId: string; name?: string }) {
  const chips = use(ThreadChipContext);
  if (!chips) return name;
  return (
    <AddressChip {...chips} to={[{ sessionId }]} named={name ? new Map([[sessionId, name]]) : undefined} />
  );
}
