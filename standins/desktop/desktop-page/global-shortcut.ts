/** Keys that reach the application wherever the person is. */
import { applicationEvents } from '../application/events.ts';
import { requireReady } from '../application/refusals.ts';
import { system } from '../computer/system.ts';
import type { WebContents } from '../windows/web-contents.ts';
import { canonical, canonicalOf, type PressedKey, shownKeys } from './accelerator.ts';
import { drawOnDesktop, html } from './desktop.ts';

const held = new Map<string, () => void>();

export const globalShortcut = {
  register(accelerator, act) {
    requireReady('globalShortcut');
    const keys = canonical(accelerator);
    if (held.has(keys) || system.takenShortcuts.map(canonical).includes(keys)) return false;
    held.set(keys, act);
    return true;
  },
  unregister: (accelerator) => void held.delete(canonical(accelerator)),
} satisfies Partial<Electron.GlobalShortcut>;

/** Answers whether the keys belonged to a shortcut. */
export function pressShortcut(keys: string): boolean {
  const act = held.get(keys);
  act?.();
  return act !== undefined;
}

applicationEvents.on('web-contents-created', (_event: object, page: WebContents) => {
  page.on('before-input-event', (event: Electron.Event, pressed: PressedKey) => {
    if (pressShortcut(canonicalOf(pressed))) event.preventDefault();
  });
});

drawOnDesktop('Global shortcuts', (onPress) =>
  [...held].map(([keys, act]) => html`<button ${onPress(keys, act)}>${shownKeys(keys)}</button>`),
);
