import { type Context, createContext, type ReactNode, useContext, useEffect, useState } from 'react';
import type { BridgeObject } from '../../main/bridge/tables/bridge-object.ts';
import { followCoreUsage, forgetAtSignOut } from './data/follow-sign-in.ts';
import { createReadCache, type ReadCache } from './data/read-cache.ts';
import { hurryWrites } from './data/write-lanes.ts';
import { onLeaving } from './page/last-word.ts';

export const ApiContext = createContext<BridgeObject | undefined>(undefined);
export const MemoryContext = createContext<ReadCache | undefined>(undefined);

/**
 * Hands the bridge, and what the window has read through it, to every component below. It stands above the sign-in,
 * since it must see one sign-in end before the next begins.
 */
export function ApiProvider({ api, children }: { api: BridgeObject; children: ReactNode }) {
  const [memory] = useState(createReadCache);
  useEffect(() => forgetAtSignOut(api, memory), [api, memory]);
  useEffect(() => followCoreUsage(api), [api]);
  // After the fields, whose last words may have to wait behind an earlier write.
  useEffect(() => onLeaving(() => queueMicrotask(hurryWrites)), []);
  return (
    <ApiContext value={api}>
      <MemoryContext value={memory}>{children}</MemoryContext>
    </ApiContext>
  );
}

export function useApi(): BridgeObject {
  return useProvided(ApiContext, 'useApi');
}

/** Only for the kit's own hooks, which say their own names when they stand outside the provider. */
export function useMemory(hook = 'useMemory'): ReadCache {
  return useProvided(MemoryContext, hook);
}

function useProvided<Value>(context: Context<Value | undefined>, hook: string): Value {
  const value = useContext(context);
  if (!value) throw new Error(`${hook} must be used inside ApiProvider`);
  return value;
}
