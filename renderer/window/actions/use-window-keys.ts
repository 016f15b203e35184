import { useEffect, useEffectEvent } from 'react';
import { useApi } from '../../kit/api.tsx';
import { escapeIsFree, SIDE_BUTTONS_ARE_COMMANDS } from '../../kit/page/free-keys.ts';
import { isCommandKey, isOtherControlKey, isWindows } from '../../kit/platform.ts';

interface WindowKeys {
  /** Settings have keys of their own. */
  inSettings: boolean;
  back: () => void;
  forward: () => void;
  search: () => void;
  /** Closes what Escape is for just now, if anything is. */
  close?: () => void;
}

type Direction = 'back' | 'forward';

const BRACKETS = new Map<string, Direction>([
  ['[', 'back'],
  [']', 'forward'],
]);
const ARROWS = new Map<string, Direction>([
  ['ArrowLeft', 'back'],
  ['ArrowRight', 'forward'],
]);
/** The buttons at the side of a mouse. */
const SIDE_BUTTONS = new Map<number, Direction>([
  [3, 'back'],
  [4, 'forward'],
]);

/** The keys, mouse buttons and gestures that move through a window. Those of the menu come as events of their own. */
export function useWindowKeys({ inSettings, back, forward, search, close }: WindowKeys) {
  const { app } = useApi();

  const step = useEffectEvent((direction: Direction) => {
    if (direction === 'back') back();
    else forward();
  });

  const press = useEffectEvent((event: KeyboardEvent) => {
    const direction = inSettings ? undefined : historyKey(event);
    if (direction) {
      event.preventDefault();
      step(direction);
    } else if (isCommandKey(event) && event.key.toLowerCase() === 'k') {
      event.preventDefault();
      search();
    } else if (close && escapeIsFree(event)) {
      close();
    }
  });

  useEffect(() => {
    window.addEventListener('keydown', press);
    return () => window.removeEventListener('keydown', press);
  }, []);

  useEffect(() => {
    if (inSettings) return;
    const unsubscribe = app.onHistory(step);
    const listening = new AbortController();
    const { signal } = listening;
    const click = (event: MouseEvent) => {
      const direction = SIDE_BUTTONS.get(event.button);
      if (!direction) return;
      event.preventDefault();
      if (event.type === 'mouseup' && !SIDE_BUTTONS_ARE_COMMANDS) step(direction);
    };
    for (const kind of ['mousedown', 'mouseup', 'auxclick'] as const)
      window.addEventListener(kind, click, { signal });
    return () => {
      unsubscribe();
      listening.abort();
    };
  }, [app, inSettings]);
}

function historyKey(event: KeyboardEvent): Direction | undefined {
  const { key, altKey, shiftKey, ctrlKey, metaKey } = event;
  if (shiftKey) return undefined;
  if (altKey) return isWindows && !ctrlKey && !metaKey ? ARROWS.get(key) : undefined;
  return isCommandKey(event) && !isOtherControlKey(event) ? BRACKETS.get(key) : undefined;
}
