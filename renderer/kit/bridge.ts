import type { BridgeObject } from '../../main/bridge/tables/bridge-object.ts';

declare global {
  interface Window {
    readonly noriva: BridgeObject;
  }
}

/** The page's only road to the core, put there before any script of the page runs. */
export const bridge = window.noriva;
