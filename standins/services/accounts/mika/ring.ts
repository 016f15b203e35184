import type { StoredRing } from '../../back-end/account-records.ts';

export const MIKA_ID = 'user_mika';

/** The device service lists it, and the stand-in helper finds it in reach. */
export const MIKAS_RING: StoredRing = {
  deviceType: 2,
  bindStatus: 1,
  delStatus: 0,
  bluetoothMac: 'c4:7e:12:9a:03:5f',
  deviceName: 'Mika’s ring',
  sn: 'NR2-084213',
};
