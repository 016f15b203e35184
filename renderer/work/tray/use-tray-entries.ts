import { useState } from 'react';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import { withKnownParts } from '../../kit/data/unchanged-parts.ts';
import { useRedrawAt } from '../use-redraw-at.ts';
import { nextDayEnd, type PendingStepRow, type TrayEntry, threadTrayRows } from './rules/tray-entries.ts';

/** Everything that the tray holds, steps last. In a thread's tray a finished row leaves by itself when its day is over. */
export function useTrayEntries(
  rows: readonly AgentConversationRow[],
  members: ReadonlySet<string> | undefined,
  steps: readonly PendingStepRow[],
): TrayEntry[] {
  const grouped = threadTrayRows(rows, members, Date.now());
  useRedrawAt(members && nextDayEnd(grouped));
  const entries: TrayEntry[] = [
    ...grouped,
    ...steps.map((step) => ({ kind: 'step', group: 'working', step }) as const),
  ];
  const [known, setKnown] = useState(entries);
  // The list keeps its identity while it says the same, whatever happened to the rows that it leaves out.
  if (withKnownParts(known, entries) === known) return known;
  setKnown(entries);
  return entries;
}
