import { useState } from 'react';
import { motionAllowed } from '../../kit/look/motion.ts';
import { useRedrawAt } from '../use-redraw-at.ts';
import { type DrawnEntry, type Leaving, leavingAfter, withLeaving } from './rules/folding.ts';
import type { TrayEntry } from './rules/tray-entries.ts';

/** The entries to draw: those shown, which must keep their list while they don't change, and those that just left. */
export function useFolding(shown: readonly TrayEntry[]): DrawnEntry[] {
  const [known, setKnown] = useState<{ shown: typeof shown; leaving: Leaving[] }>({ shown, leaving: [] });
  const now = Date.now();
  if (known.shown !== shown) {
    const leaving = motionAllowed() ? leavingAfter(known.leaving, known.shown, shown, now) : [];
    setKnown({ shown, leaving });
  }
  const leaving = known.shown === shown ? known.leaving.filter(({ until }) => until > now) : [];
  useRedrawAt(leaving[0]?.until);
  return withLeaving(shown, leaving);
}
