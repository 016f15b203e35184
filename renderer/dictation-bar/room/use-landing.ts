import { useEffect, useLayoutEffect } from 'react';
import type { BarDock, BarExtent, Size } from '../../../main/dictation/bar/bar-layout.ts';
import { useStore } from '../../kit/data/store.ts';
import { useBar } from '../bar.ts';
import { hiddenMeanwhile } from './extent-report.ts';

export const viewport = (): Size => ({ width: innerWidth, height: innerHeight });

/** Asks the core for an extent, and answers what may not be drawn until the window has it. */
export function useLanding(dock: BarDock, extent: BarExtent) {
  const { extents } = useBar();
  useLayoutEffect(() => extents.report(dock, extent), [extents, dock, extent]);

  useEffect(() => {
    let before = viewport();
    function resized(): void {
      if (innerWidth < before.width || innerHeight < before.height) extents.windowShrank();
      before = viewport();
    }
    addEventListener('resize', resized);
    return () => removeEventListener('resize', resized);
  }, [extents]);

  return hiddenMeanwhile(useStore(extents.state), dock, extent);
}
