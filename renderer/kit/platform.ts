/** What system the page runs on, for what people see and press. */
export const isWindows = navigator.platform.startsWith('Win');

type Modifiers = Pick<KeyboardEvent, 'ctrlKey' | 'metaKey'>;

/** The key that shortcuts are made with: Ctrl on Windows, Cmd on a Mac. */
export function isCommandKey({ ctrlKey, metaKey }: Modifiers): boolean {
  return isWindows ? ctrlKey : metaKey;
}

/** The other one: while it is held too, a shortcut isn't meant. */
export function isOtherControlKey({ ctrlKey, metaKey }: Modifiers): boolean {
  return isWindows ? metaKey : ctrlKey;
}

export type Elsewhere = 'tab' | 'window';

/** Where a click asks for something to be opened, if not here. */
export function openElsewhere(keys: Modifiers & { shiftKey: boolean }): Elsewhere | undefined {
  if (!isCommandKey(keys)) return undefined;
  return keys.shiftKey ? 'window' : 'tab';
}
