import type { ShortcutId } from '../settings/general-state.ts';

/** The keys that a shortcut has until the person chooses others. */
export function defaultAccelerator(id: ShortcutId, platform: string): string {
  if (id === 'meeting') return 'Alt+CommandOrControl+M';
  return platform === 'darwin' ? 'Control+Alt+V' : 'Control+Alt+Space';
}
