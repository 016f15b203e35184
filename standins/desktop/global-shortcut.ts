/** Keys that reach the application wherever the person is. */
import { canonical, canonicalOf, type PressedKey } from './accelerator.ts';
import type { WebContents } from './contents.ts';
import { drawOnDesktop, html } from './desktop.ts';
import { applicationEvents } from './event.ts';
import { system } from './system.ts';

/**
 * Keyed by the text that `canonical` makes of an accelerator, so `canonicalOf` has to give a
 * pressed key the same form for it to be found here.
 */
const held = new Map<string, () => void>();

export const globalShortcut: Pick<
  Electron.GlobalShortcut,
  'register' | 'unregister' | 'unregisterAll' | 'isRegistered'
> = {
  register(accelerator, act) {
    const keys = canonical(accelerator);
    // Keys in use here or listed as taken by the system are refused. The earlier action stays in
    // place, and `false` is the only sign.
    if (held.has(keys) || system.takenShortcuts.map(canonical).includes(keys)) return false;
    held.set(keys, act);
    return true;
  },
  unregister: (accelerator) => void held.delete(canonical(accelerator)),
  unregisterAll: () => held.clear(),
  isRegistered: (accelerator) => held.has(canonical(accelerator)),
};

/** Answers whether the keys belonged to a shortcut. */
export function pressShortcut(keys: string): boolean {
  // Compares the text as it comes, so callers pass the canonical form.
  const act = held.get(keys);
  act?.();
  return act !== undefined;
}

applicationEvents.on('web-contents-created', (_event: object, page: WebContents) => {
  page.on('before-input-event', (event: Electron.Event, pressed: PressedKey) => {
    // A press that belongs to no shortcut goes on to the page.
    if (pressShortcut(canonicalOf(pressed))) event.preventDefault();
  });
});

drawOnDesktop('Global shortcuts', (onPress) =>
  [...held].map(([keys, act]) => html`<button ${onPress(keys, act)}>${keys}</button>`),
);
