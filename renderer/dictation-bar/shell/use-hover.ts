import { useCallback, useEffect, useState } from 'react';
import { schedule } from '../../../main/base/schedule.ts';

export type Tool = 'dictate' | 'meeting' | 'open';
export type Hover = ReturnType<typeof useHover>;

/** A hand that slips off the tools for a moment finds them still there. */
const COLLAPSE_AFTER_MS = 250;

export function useHover() {
  const [hovering, setHovering] = useState(false);
  const [hot, setHot] = useState<Tool>();

  useEffect(() => {
    if (hovering && !hot) return schedule(() => setHovering(false), COLLAPSE_AFTER_MS).cancel;
  }, [hovering, hot]);

  return {
    hovering,
    hot,
    pointAt: setHot,
    /** The first tool's tip teaches the keys, so it shows at once. */
    enter(): void {
      setHovering(true);
      setHot((tool) => tool ?? 'dictate');
    },
    leave: useCallback(() => setHot(undefined), []),
    close(): void {
      setHovering(false);
      setHot(undefined);
    },
  };
}
