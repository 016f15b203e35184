import { type RefObject, useEffect, useState } from 'react';

export interface ScrolledPart {
  top: number;
  left: number;
  width: number;
  height: number;
}

/** What of a scrolling element is in view. Until it is measured, as much as the window could show. */
export function useScrolledPart(element: RefObject<HTMLElement | null>): ScrolledPart {
  const [part, setPart] = useState({ top: 0, left: 0, width: innerWidth, height: innerHeight });

  useEffect(() => {
    const scrolled = element.current;
    if (!scrolled) return;
    const look = () =>
      setPart({
        top: scrolled.scrollTop,
        left: scrolled.scrollLeft,
        width: scrolled.clientWidth,
        height: scrolled.clientHeight,
      });
    const sizes = new ResizeObserver(look);
    sizes.observe(scrolled);
    scrolled.addEventListener('scroll', look, { passive: true });
    return () => {
      sizes.disconnect();
      scrolled.removeEventListener('scroll', look);
    };
  }, [element]);

  return part;
}
