/*
 * Reads preferences from the shared system state, and writes to it only when the person answers
 * the question about the microphone.
 */
import { showBox } from '../desktop-page/dialog.ts';
import { changeSystem, system } from './system.ts';

const DEFAULTS: Record<string, unknown> = { boolean: false, string: '', integer: 0, double: 0 };

export const systemPreferences = {
  // Only a missing setting falls back to its type's default; a stored false, 0 or empty string is
  // returned as it is.
  getUserDefault: (key: string, type: string) => system.defaults[key] ?? DEFAULTS[type],
  getMediaAccessStatus: (media: string) => (media === 'microphone' ? system.microphone : 'granted'),
  /** Asks the person once; the answer stays until it is changed in the system's settings. */
  async askForMediaAccess(media: string): Promise<boolean> {
    if (media === 'microphone' && system.microphone === 'not-determined') {
      const message = 'The application would like to access the microphone.';
      const { response } = await showBox({ message, buttons: ["Don't Allow", 'Allow'] });
      // The response is the button's index: 1 is Allow, and anything else counts as a refusal.
      changeSystem({ microphone: response === 1 ? 'granted' : 'denied' });
    }
    return systemPreferences.getMediaAccessStatus(media) === 'granted';
  },
  isTrustedAccessibilityClient: () => true,
} satisfies Partial<Record<keyof Electron.SystemPreferences, unknown>>;
