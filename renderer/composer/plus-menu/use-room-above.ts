import { type RefObject, useLayoutEffect, useState } from 'react';
import { within } from '../../../main/base/values/within.ts';

/** Pixels. */
const GAP = 8;
const EDGE = 12;
const LEAST = 120;
export const TALLEST = 540;

/** How high a list may be that opens above its composer; nothing until that is measured. */
export function useRoomAbove(popover: RefObject<HTMLElement | null>): number | undefined {
  const [room, setRoom] = useState<number>();
  useLayoutEffect(() => {
    const composer = popover.current?.closest('form');
    if (!composer) return;
    const measure = () => {
      const above = Math.floor(composer.getBoundingClientRect().top - GAP - EDGE);
      setRoom(within(LEAST, above, TALLEST));
    };
    const sizes = new ResizeObserver(measure);
    sizes.observe(composer);
    window.addEventListener('resize', measure);
    measure();
    return () => {
      sizes.disconnect();
      window.removeEventListener('resize', measure);
    };
  }, [popover]);
  return room;
}
