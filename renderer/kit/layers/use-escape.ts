import { useEffect, useEffectEvent } from 'react';

/** The layers that stand over the page, the newest last: Escape is for that one alone. */
const layers: object[] = [];

export function useEscape(open: boolean, close: () => void) {
  const closeNow = useEffectEvent(close);

  useEffect(() => {
    if (!open) return;
    const layer = {};
    const press = (event: KeyboardEvent) => {
      // An input method uses the key to drop what it composes; a field may use it to drop what was typed.
      if (event.key !== 'Escape' || event.isComposing || event.defaultPrevented) return;
      if (layers.at(-1) !== layer) return;
      event.preventDefault();
      closeNow();
    };
    layers.push(layer);
    window.addEventListener('keydown', press);
    return () => {
      layers.splice(layers.indexOf(layer), 1);
      window.removeEventListener('keydown', press);
    };
  }, [open]);
}
