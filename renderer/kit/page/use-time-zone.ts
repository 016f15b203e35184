import { useEffect, useState } from 'react';
import { useApi } from '../api.tsx';
import { hasOpenLayer } from './free-keys.ts';
import { isWriting } from './writing.ts';

/** The system finds out where it is some time after it wakes, when the person is back already. */
const LOOK_MS = 60_000;

const REDRAWN_BY_MS = 5_000;

const timeZone = () => Intl.DateTimeFormat().resolvedOptions().timeZone;

/**
 * Where the computer is. A person closes it in one place and opens it in another: their window is still there then, and
 * has to be drawn anew, which waits until they have finished what they write. The core isn't told by the system, and
 * hears it here.
 */
export function useTimeZone(): string {
  const { app } = useApi();
  const [drawn, setDrawn] = useState(timeZone);
  useEffect(() => {
    let shown = timeZone();
    let told: string | undefined;
    const look = () => {
      const here = timeZone();
      // Before the window asks for anything by day.
      if (here !== told) app.setTimeZone(here).catch(() => {});
      told = here;
      if (here === shown || isWriting() || hasOpenLayer()) return;
      shown = here;
      bringFocusBack();
      setDrawn(here);
    };
    look();
    const timer = setInterval(look, LOOK_MS);
    addEventListener('focus', look);
    document.addEventListener('visibilitychange', look);
    return () => {
      clearInterval(timer);
      removeEventListener('focus', look);
      document.removeEventListener('visibilitychange', look);
    };
  }, [app]);
  return drawn;
}

/** Who is about to write has the caret in an empty field, and would type the first words into nothing. */
function bringFocusBack(): void {
  const from = document.activeElement;
  if (!(from instanceof HTMLElement)) return;
  const namesakes = () =>
    [...document.querySelectorAll<HTMLElement>('[aria-label]')].filter(
      ({ ariaLabel }) => ariaLabel === from.ariaLabel,
    );
  const place = namesakes().indexOf(from);
  if (place < 0) return;
  const changes = new MutationObserver(() => {
    const successor = namesakes()[place];
    if (from.isConnected || !successor) return;
    changes.disconnect();
    if (document.activeElement === document.body) successor.focus({ preventScroll: true });
  });
  changes.observe(document.body, { childList: true, subtree: true });
  setTimeout(() => changes.disconnect(), REDRAWN_BY_MS);
}
