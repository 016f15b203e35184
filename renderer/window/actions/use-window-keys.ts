import { useEffect, useEffectEvent } from 'react';
import { escapeIsFree } from '../../kit/page/free-keys.ts';
import { useHistorySteps } from '../../kit/page/use-history-steps.ts';
import { isCommandKey } from '../../kit/platform.ts';

interface WindowKeys {
  /** Settings step back by themselves, through their own pages first. */
  inSettings: boolean;
  back: () => void;
  forward: () => void;
  search: () => void;
  /** Closes what Escape is for just now, if anything is. */
  close?: () => void;
}

/** The keys, mouse buttons and gestures that move through a window. Those of the menu come as events of their own. */
export function useWindowKeys({ inSettings, back, forward, search, close }: WindowKeys) {
  useHistorySteps(!inSettings, (step) => (step === 'back' ? back() : forward()));

  const press = useEffectEvent((event: KeyboardEvent) => {
    if (isCommandKey(event) && event.key.toLowerCase() === 'k') {
      event.preventDefault();
      search();
    } else if (!inSettings && close && escapeIsFree(event)) {
      close();
    }
  });

  useEffect(() => {
    window.addEventListener('keydown', press);
    return () => window.removeEventListener('keydown', press);
  }, []);
}
