import { useLayoutEffect, useState } from 'react';

/**
 * Known before anyone sees the page; until there is an element, it is what that is `expected` to have. Give it what a
 * `ref={setElement}` holds.
 */
export function useElementWidth(element: HTMLElement | null, expected = 0): number {
  const [width, setWidth] = useState(expected);
  const [measured, setMeasured] = useState(element);
  // Not in an effect: what depends on the width would be drawn once without it, and then again.
  if (element !== measured) {
    setMeasured(element);
    if (element && expected === 0) setWidth(element.clientWidth);
  }
  useLayoutEffect(() => {
    if (!element) return;
    const sizes = new ResizeObserver(() => setWidth(element.clientWidth));
    sizes.observe(element);
    return () => sizes.disconnect();
  }, [element]);
  return width;
}
