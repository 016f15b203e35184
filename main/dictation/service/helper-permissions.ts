/** What the system lets the helper do, as the helper last said. */
import type { DictationPermission, DictationPermissions } from '../dictation-permissions.ts';
import type { DictationServiceDeps } from './service-deps.ts';

const PERMISSIONS_WAIT_MS = 1_500;

const SETTINGS_PANE: Record<DictationPermission, string> = {
  microphone: 'Privacy_Microphone',
  accessibility: 'Privacy_Accessibility',
  inputMonitoring: 'Privacy_ListenEvent',
};
/** Windows asks for nothing else: keys and pasting need no permission there. */
const MICROPHONE_PRIVACY_SETTINGS = 'ms-settings:privacy-microphone';

export type HelperPermissions = ReturnType<typeof createHelperPermissions>;

export function createHelperPermissions({ send, schedule, onPermissions }: DictationServiceDeps) {
  const waiting = new Set<() => void>();
  let known: DictationPermissions | null = null;

  /** A helper that takes too long is answered for by what it said last. */
  function ask(): Promise<DictationPermissions | null> {
    return new Promise((resolve) => {
      const timer = schedule(answer, PERMISSIONS_WAIT_MS);
      function answer(): void {
        timer.cancel();
        waiting.delete(answer);
        resolve(known);
      }
      waiting.add(answer);
      send({ type: 'permissions' });
    });
  }

  function take({ microphone, accessibility, inputMonitoring }: DictationPermissions): void {
    known = { microphone, accessibility, inputMonitoring };
    for (const answer of waiting) answer();
    onPermissions(known);
  }

  return { known: () => known, ask, take };
}

/** Where in the system's settings a permission is given. */
export function settingsAddress(which: DictationPermission, platform: string): string {
  if (platform === 'win32') return MICROPHONE_PRIVACY_SETTINGS;
  return `x-apple.systempreferences:com.apple.preference.security?${SETTINGS_PANE[which]}`;
}
