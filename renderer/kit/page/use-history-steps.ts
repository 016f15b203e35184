/** The keys, mouse buttons and gestures that go back and forward, whatever has the focus. */
import { useEffect, useEffectEvent } from 'react';
import { useApi } from '../api.tsx';
import { isCommandKey, isOtherControlKey, isWindows } from '../platform.ts';
import { SIDE_BUTTONS_ARE_COMMANDS } from './free-keys.ts';

export type HistoryStep = 'back' | 'forward';

const BRACKETS = new Map<string, HistoryStep>([
  ['[', 'back'],
  [']', 'forward'],
]);
const ARROWS = new Map<string, HistoryStep>([
  ['ArrowLeft', 'back'],
  ['ArrowRight', 'forward'],
]);
/** The buttons at the side of a mouse. */
const SIDE_BUTTONS = new Map<number, HistoryStep>([
  [3, 'back'],
  [4, 'forward'],
]);

export function useHistorySteps(isOn: boolean, step: (step: HistoryStep) => void) {
  const { app } = useApi();
  // The effect reaches `step` through this and needn't depend on it: a caller may pass a new
  // function at every drawing, the listeners stay subscribed, and the newest one is called.
  const stepNow = useEffectEvent(step);

  useEffect(() => {
    if (!isOn) return;
    const unsubscribe = app.onHistory((asked) => stepNow(asked));
    const listening = new AbortController();
    const { signal } = listening;
    const press = (event: KeyboardEvent) => {
      const asked = historyKey(event);
      if (!asked) return;
      event.preventDefault();
      stepNow(asked);
    };
    const click = (event: MouseEvent) => {
      const asked = SIDE_BUTTONS.get(event.button);
      if (!asked) return;
      event.preventDefault();
      // A press of a side button sends several of these events. Each is kept from the browser, but
      // only the release steps, so one click goes one step; where SIDE_BUTTONS_ARE_COMMANDS holds,
      // it steps nothing here.
      if (event.type === 'mouseup' && !SIDE_BUTTONS_ARE_COMMANDS) stepNow(asked);
    };
    window.addEventListener('keydown', press, { signal });
    for (const kind of ['mousedown', 'mouseup', 'auxclick'] as const)
      window.addEventListener(kind, click, { signal });
    return () => {
      unsubscribe();
      listening.abort();
    };
  }, [app, isOn]);
}

function historyKey(event: KeyboardEvent): HistoryStep | undefined {
  const { key, altKey, shiftKey, ctrlKey, metaKey } = event;
  if (shiftKey) return undefined;
  // Alt+Left goes back on Windows alone, and not with Ctrl held too. Alt never gets as far as the
  // brackets: AltGr, which Windows tells as Ctrl and Alt, still types a [ where a keyboard needs
  // it.
  if (altKey) return isWindows && !ctrlKey && !metaKey ? ARROWS.get(key) : undefined;
  return isCommandKey(event) && !isOtherControlKey(event) ? BRACKETS.get(key) : undefined;
}
