import { useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';

/** How long a sheet takes to leave. */
export const SHEET_EXIT_MS = 280;
/** How long the sidebar takes between its full form and its rail of icons. */
export const SIDEBAR_MORPH_MS = 180;

/** Whoever asked the system for less motion gets none, and so does a page that can't tell. */
export function motionAllowed(): boolean {
  return 'matchMedia' in globalThis && matchMedia('(prefers-reduced-motion: no-preference)').matches;
}

/** Holds on to a value for a while after it is gone, so that what showed it can leave gently. */
export function useExit<Value>(
  value: Value | undefined,
  ms: number,
): { value: Value | undefined; leaving: boolean } {
  const last = useRef(value);
  const [gone, setGone] = useState(value === undefined);
  const present = value !== undefined;

  useEffect(() => {
    if (value !== undefined) last.current = value;
  }, [value]);

  useEffect(() => {
    if (present) return setGone(false);
    const end = setTimeout(() => setGone(true), ms);
    return () => clearTimeout(end);
  }, [present, ms]);

  if (present) return { value, leaving: false };
  const leaving = !gone && motionAllowed();
  return { value: leaving ? last.current : undefined, leaving };
}

/** An element that is gone for the application stays in sight as a lifeless copy while it leaves. */
export function leaveAsCopy(element: HTMLElement, ms: number) {
  if (!motionAllowed()) return;
  const copy = document.importNode(element, true);
  copy.dataset.leaving = '';
  copy.inert = true;
  copy.ariaHidden = 'true';
  for (const named of [copy, ...copy.querySelectorAll('[id]')]) named.removeAttribute('id');
  // A copied chooser has forgotten what was chosen.
  const choosers = element.querySelectorAll('select');
  for (const [index, chooser] of copy.querySelectorAll('select').entries()) {
    chooser.selectedIndex = choosers[index]?.selectedIndex ?? -1;
  }
  document.body.append(copy);
  setTimeout(() => copy.remove(), ms);
}

let running: ViewTransition | undefined;

/** Changes the page, and lets the browser blend the old picture into the new one where that is wanted. */
export function withTransition(change: () => void) {
  if (!motionAllowed() || !('startViewTransition' in document)) return change();
  const transition = document.startViewTransition(() => flushSync(change));
  running = transition;
  const forget = () => {
    if (running === transition) running = undefined;
  };
  transition.finished.then(forget, forget);
  // A transition that can't start, as in a hidden window, has still made its change.
  transition.ready.catch(() => {});
}

/** Shows a change at once, without its transition. */
export function skipTransition() {
  running?.skipTransition();
  running = undefined;
}
