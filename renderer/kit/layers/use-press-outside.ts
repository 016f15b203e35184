import { useEffect, useEffectEvent } from 'react';

/** Closes a layer when the mouse is pressed outside the element that holds it and its trigger. */
export function usePressOutside(
  watching: boolean,
  anchor: { current: Element | null },
  close: (pressed: Element) => void,
) {
  const closeNow = useEffectEvent(close);
  useEffect(() => {
    if (!watching) return;
    const press = ({ target }: MouseEvent) => {
      if (!(target instanceof Element) || anchor.current?.contains(target)) return;
      // A sheet that the layer itself opened stands at the end of the page, over everything.
      const sheet = target.closest('[aria-modal="true"]');
      if (sheet && !sheet.contains(anchor.current)) return;
      closeNow(target);
    };
    window.addEventListener('mousedown', press, { capture: true });
    return () => window.removeEventListener('mousedown', press, { capture: true });
  }, [watching, anchor]);
}
