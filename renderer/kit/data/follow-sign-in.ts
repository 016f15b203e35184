import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import { probeCoreClock, resetCoreUsageAccount, startCoreUsageAccount } from './core-usage.ts';
import { forgetReads, type ReadCache } from './read-cache.ts';
import { endWriteSession } from './write-lanes.ts';

const PROBE_EVERY_MS = 60_000;

/** At sign-out the page forgets all that it read and gives up what it still meant to write. */
export function forgetAtSignOut({ auth }: BridgeObject, memory: ReadCache): () => void {
  return auth.onChange(({ status }) => {
    if (status === 'signed_in') return;
    endWriteSession();
    forgetReads(memory);
  });
}

export function followCoreUsage(api: BridgeObject): () => void {
  startCoreUsageAccount(api);
  const unsubscribe = api.auth.onChange(({ status }) => {
    if (status === 'signed_in') startCoreUsageAccount(api);
    else resetCoreUsageAccount(api);
  });
  const probe = () => probeCoreClock(api);
  const probeInFront = () => {
    if (document.hasFocus() && document.visibilityState === 'visible') probe();
  };
  window.addEventListener('focus', probe);
  const timer = setInterval(probeInFront, PROBE_EVERY_MS);
  return () => {
    unsubscribe();
    window.removeEventListener('focus', probe);
    clearInterval(timer);
    resetCoreUsageAccount(api);
  };
}
