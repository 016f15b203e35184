/** The device service knows which rings belong to an account. It stands apart from the back end. */
import { isRecord, readAll, recordOf, textOf } from '../../base/values/stored-values.ts';
import { isRingMAC } from '../dictation/ring-address.ts';
import type { Requests } from './requests.ts';

export interface RingQuery {
  userId: string;
  deviceId: string;
  sn: string;
}

/**
 * bindKey is there only when the service sent it as text; otherwise the field is absent, not
 * undefined.
 */
export interface RingBinding {
  isBinding: boolean;
  bindKey?: string;
}

/**
 * The mac is in upper case and has passed isRingMAC. The name is empty when the service gives
 * none.
 */
export interface BoundRing {
  mac: string;
  name: string;
}

/** Relative to the service's address. */
export const DEVICE_SERVICE_PATHS = {
  bindStatus: 'device/app/bind-status',
  list: 'device/app/list',
} as const;

/**
 * These codes are compared strictly, so a row with "2" as text is no ring. BOUND and DELETED share
 * a number but belong to different fields, bindStatus and delStatus.
 */
const RING_DEVICE = 2;
const BOUND = 1;
const DELETED = 1;

export function createDeviceService({ request }: Requests, baseUrl: string | undefined) {
  function address(path: string): string {
    // Checked at each call and not on creation, so a client can be built where there is no device
    // service.
    if (!baseUrl) throw new Error('Device service is not configured');
    // The base address has to end in a slash: "/ostrel/api/" keeps both parts, while from
    // "/ostrel/api" the "api" would be replaced by "device".
    return new URL(path, baseUrl).href;
  }

  return {
    async ringBindStatus(query: RingQuery): Promise<RingBinding> {
      const answer = await request<unknown>('POST', address(DEVICE_SERVICE_PATHS.bindStatus), {
        body: query,
      });
      const { isBinding, bindKey } = recordOf(unwrapped(answer));
      if (typeof isBinding !== 'boolean') throw new Error('Invalid ring bind status');
      return typeof bindKey === 'string' ? { isBinding, bindKey } : { isBinding };
    },
    async listBoundRings(): Promise<BoundRing[]> {
      const rows = unwrapped(await request<unknown>('GET', address(DEVICE_SERVICE_PATHS.list)));
      // An answer that is no list throws, so that it can't pass for an account without rings.
      if (!Array.isArray(rows)) throw new Error('Invalid bound ring list');
      return readAll(rows, boundRing);
    },
  };
}

/** The service answers bare, or wraps what it says. */
function unwrapped(answer: unknown): unknown {
  // { success: true, data: [] } gives the list. Anything else goes on whole, and the callers' own
  // checks decide whether it will do.
  return isRecord(answer) && answer.success === true ? answer.data : answer;
}

function boundRing(row: unknown): BoundRing | undefined {
  const { deviceType, bindStatus, delStatus, bluetoothMac, deviceName } = recordOf(row);
  // A missing delStatus counts as not deleted, but deviceType and bindStatus must both be present
  // and match.
  if (deviceType !== RING_DEVICE || bindStatus !== BOUND || delStatus === DELETED) return undefined;
  const mac = textOf(bluetoothMac)?.toUpperCase();
  return isRingMAC(mac) ? { mac, name: textOf(deviceName) ?? '' } : undefined;
}
