import { useLayoutEffect, useState } from 'react';

/** Known before anyone sees the page; 0 until there is an element. Give it what a `ref={setElement}` holds. */
export function useElementWidth(element: HTMLElement | null): number {
  const [width, setWidth] = useState(0);
  useLayoutEffect(() => {
    if (!element) return;
    const measure = () => setWidth(element.clientWidth);
    const sizes = new ResizeObserver(measure);
    sizes.observe(element);
    measure();
    return () => sizes.disconnect();
  }, [element]);
  return width;
}
