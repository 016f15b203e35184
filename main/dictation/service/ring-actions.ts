/** What the person can ask of the ring, in its set-up and in the settings. */
import type { DictationPrefs } from '../dictation-prefs.ts';
import type { RingAction } from '../ring-settings.ts';
import { RING_OFF } from './account-ring.ts';
import type { OpenDictation } from './open-dictation.ts';
import type { DictationServiceDeps } from './service-deps.ts';

export function createRingActions(
  { platform, prefs, ringAllowed }: DictationServiceDeps,
  opened: () => OpenDictation | undefined,
  setPrefs: (patch: Partial<DictationPrefs>) => unknown,
) {
  /** A scan waits for the account's rings first. Whatever was asked since then holds instead. */
  let scanIntent = 0;

  function withdrawScan(): void {
    scanIntent += 1;
  }

  async function ring(action: RingAction): Promise<void> {
    if (action === 'scan' || action === 'disconnect') withdrawScan();
    const open = opened();
    if (!open || platform !== 'darwin' || (action !== 'disconnect' && !ringAllowed())) return;
    const { connection, presence } = open.ring;
    switch (action) {
      case 'scan':
        return scan(open);
      case 'retry':
        return connection.retry();
      case 'discard-receipt':
        return connection.discardReceipt();
      case 'use-here':
        switchRing(true);
        return presence.claim();
      case 'disconnect':
        switchRing(false);
        return connection.cancelScan();
    }
  }

  async function scan(open: OpenDictation): Promise<void> {
    const intent = scanIntent;
    await open.ring.refreshBindings();
    if (intent !== scanIntent) return;
    if (opened() !== open || !ringAllowed()) throw new Error('Ring scan cancelled');
    if (open.ring.ringSettings().bindingStatus === 'failed') throw new Error('Could not read bound ring');
    if (!open.ring.connection.scan()) throw new Error('Could not start ring scan');
  }

  function switchRing(enabled: boolean): void {
    const chosen = prefs.get().ring ?? RING_OFF;
    if (chosen.enabled !== enabled) setPrefs({ ring: { ...chosen, enabled } });
  }

  return { ring, withdrawScan };
}
