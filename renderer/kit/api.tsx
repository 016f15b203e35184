import { createContext, type ReactNode, useContext } from 'react';
import type { BridgeObject } from '../../main/bridge/tables/bridge-object.ts';

const Api = createContext<BridgeObject | undefined>(undefined);

/** Hands the bridge to every component below. */
export function ApiProvider({ api, children }: { api: BridgeObject; children: ReactNode }) {
  return <Api value={api}>{children}</Api>;
}

export function useApi(): BridgeObject {
  const api = useContext(Api);
  if (!api) throw new Error('useApi needs an ApiProvider above it.');
  return api;
}
