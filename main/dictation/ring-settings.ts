/** What pages may ask of the ring. */
export const RING_ACTIONS = ['scan', 'retry', 'disconnect', 'use-here', 'discard-receipt'] as const;
export type RingAction = (typeof RING_ACTIONS)[number];

/** How the smart ring stands to this computer. */
export interface RingSettings {
  supported: boolean;
  enabled: boolean;
  /** The ring that the user chose. */
  deviceId: string | null;
  status: 'disconnected' | 'preparing' | 'connecting' | 'ready' | 'reconnecting' | 'paused' | 'blocked';
  /** Found by the last scan. */
  devices: FoundRing[];
  /** Grows with every scan that ended. */
  scanSequence: number;
  attempts: number;
  /** A code for why it stands so. */
  reason?: string;
  generation?: string;
  /** Milliseconds. */
  nextRetryAt?: number;
  battery?: number;
  firmware?: string;
  /** The computer that holds the ring, while this one waits for it. */
  holderName?: string;
  /** The account's rings, and how far the reading of them has come. */
  boundDevices?: BoundRing[];
  bindingStatus?: 'loading' | 'ready' | 'failed';
  /** The ring that was used last. */
  previousDevice?: RingIdentity;
}

export interface FoundRing {
  id: string;
  name: string;
  rssi: number;
  mac?: string;
}

export interface BoundRing {
  mac: string;
  name: string;
}

export interface RingIdentity extends BoundRing {
  id: string;
}
