import { useSyncExternalStore } from 'react';

const DARK = '(prefers-color-scheme: dark)';

/** For pictures that are made in the page's appearance. Styles follow it by themselves. */
export function usePrefersDark(): boolean {
  return useSyncExternalStore(subscribe, () => matchMedia(DARK).matches);
}

function subscribe(listener: () => void) {
  const query = matchMedia(DARK);
  query.addEventListener('change', listener);
  return () => query.removeEventListener('change', listener);
}
