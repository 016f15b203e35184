import { useEffect, useEffectEvent } from 'react';

/** The listener takes the arrows that nobody else did, and answers whether it did something. */
export function useArrowsAnywhere(listens: boolean, take: (event: KeyboardEvent) => boolean) {
  const takeNow = useEffectEvent(take);
  useEffect(() => {
    if (!listens) return;
    const press = (event: KeyboardEvent) => {
      const { key, metaKey, ctrlKey, altKey, shiftKey } = event;
      if (key !== 'ArrowDown' && key !== 'ArrowUp') return;
      if (event.defaultPrevented || event.isComposing || metaKey || ctrlKey || altKey || shiftKey) return;
      if (takeNow(event)) event.preventDefault();
    };
    window.addEventListener('keydown', press);
    return () => window.removeEventListener('keydown', press);
  }, [listens]);
}
