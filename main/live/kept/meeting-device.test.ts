/*
 * Starts from a computer that qualifies and changes one condition per case; each change alone must
 * leave the meeting without a device, even when the account lookup rejects.
 */
import { expect, test } from 'vitest';
import { type MeetingDeviceDeps, meetingDevice } from './meeting-device.ts';

const API = 'https://api.noriva.example';

test.each<[string, Partial<MeetingDeviceDeps>, string | undefined]>([
  ['that can answer for the lines', {}, 'mac'],
  ['without a daemon', { answersHost: () => false }, undefined],
  ['that can’t keep lines', { linesKept: () => false }, undefined],
  ['under another account', { account: async () => 'user_jonas' }, undefined],
  ['whose account can’t be read', { account: () => Promise.reject(new Error()) }, undefined],
  ['paired as another', { pairing: async () => ({ deviceId: 'old', apiBaseUrl: API }) }, undefined],
  ['paired elsewhere', { pairing: async () => ({ deviceId: 'mac', apiBaseUrl: `${API}.test` }) }, undefined],
])('a computer %s', async (_name, change, device) => {
  const named = await meetingDevice('user_mika', {
    answersHost: () => true,
    linesKept: () => true,
    listedThisMac: () => 'mac',
    account: async () => 'user_mika',
    // The slash at the end isn't in apiUrl, yet the first case expects a match: the two addresses
    // needn't be written alike, while the other host of the last case is refused.
    pairing: async () => ({ deviceId: 'mac', apiBaseUrl: `${API}/` }),
    apiUrl: API,
    ...change,
  });
  expect(named).toBe(device);
});
