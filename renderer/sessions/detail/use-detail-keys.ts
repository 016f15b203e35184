/** The keys of a session's page. Where two sessions are shown, they are for the one that was touched last. */
import { useEffect, useEffectEvent } from 'react';
import { isCommandKey } from '../../kit/platform.ts';

interface DetailKeys {
  copyNotes: () => void;
  toggleTranscript: () => void;
}

const shown = new Set<Element>();
let touched: Element | undefined;

const isMeant = (root: Element) =>
  touched !== undefined && shown.has(touched) ? touched === root : [...shown][0] === root;

export function useDetailKeys(root: Element | null, keys: DetailKeys) {
  const press = useEffectEvent((event: KeyboardEvent) => {
    const action = actionOf(event);
    if (!action || !root || !isMeant(root)) return;
    event.preventDefault();
    keys[action]();
  });

  useEffect(() => {
    if (!root) return;
    const listening = new AbortController();
    const { signal } = listening;
    const touch = () => {
      touched = root;
    };
    shown.add(root);
    window.addEventListener('keydown', press, { signal });
    root.addEventListener('pointerdown', touch, { capture: true, signal });
    root.addEventListener('focusin', touch, { signal });
    return () => {
      listening.abort();
      shown.delete(root);
      if (touched === root) touched = undefined;
    };
  }, [root]);
}

/** What a key does. With Option a Mac types other letters, so that one is told by its place. */
function actionOf(event: KeyboardEvent): keyof DetailKeys | undefined {
  const { key, code, shiftKey, altKey } = event;
  if (!isCommandKey(event) || event.defaultPrevented) return undefined;
  if (shiftKey && !altKey && key.toLowerCase() === 'c') return 'copyNotes';
  const isT = key.toLowerCase() === 't' || code === 'KeyT';
  return altKey && !shiftKey && isT ? 'toggleTranscript' : undefined;
}
