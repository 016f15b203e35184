import { expect, test, vi } from 'vitest';
import { createDeviceWording } from '../../../catalogs/device-wording.ts';
import { MIKA, startSetting } from '../../../standins/services/back-end/client.fixture.ts';
import { CHECKING } from './agents-status-service.ts';
import { createLoginBinding } from './login-binding.ts';
import { createMacPairing } from './mac-pairing.ts';

async function paired() {
  const { services, clientOf } = await startSetting();
  vi.spyOn(console, 'error').mockReturnValue();
  const api = clientOf(MIKA);
  const core = { pair: vi.fn(), unpair: vi.fn() };
  const sync = vi.fn(() => Promise.reject(new Error('offline')));
  const pairing = createMacPairing({
    api,
    apiUrl: 'https://api.example',
    core,
    pairing: async () => ({ deviceId: 'device-macbook' }),
    agentsStatus: { sync },
    wording: createDeviceWording({ windows: false, language: () => 'en-US' }),
  });
  return { services, api, core, sync, pairing };
}

test('the daemon is paired with a code of the back end, which is told whether anybody asked', async () => {
  const { services, core, pairing } = await paired();
  services.disturb('POST /agents/desktop/pairing-codes', { status: 403 });
  await expect(pairing.connect(true)).rejects.toThrow('Could not get a code. Try again.');
  await pairing.connect();
  expect(services.received.map(({ url }) => url.search)).toEqual(['?automatic=1', '']);
  expect(core.pair.mock.calls).toEqual([[expect.stringMatching(/^\d{6}$/), 'https://api.example']]);
});

test('only this computer is unpaired, and the person hears when the account still lists it', async () => {
  const { services, core, sync, pairing } = await paired();
  await pairing.removeMac('device-mini');
  // As if another device had been first.
  await pairing.removeMac('device-mini');
  expect(core.unpair).not.toHaveBeenCalled();
  services.disturb('DELETE /agents/desktop/devices/{deviceId}', { status: 403 });
  await expect(pairing.removeMac('device-macbook')).rejects.toThrow('could not be told. Remove it from');
  expect([core.unpair.mock.calls.length, sync.mock.calls.length]).toEqual([1, 3]);
  core.unpair.mockRejectedValue(new Error('Busy.'));
  await expect(pairing.removeThisMac()).rejects.toThrow('Busy.');
  expect(services.accountOf(MIKA).computers.map(({ deviceId }) => deviceId)).toEqual(['device-macbook']);
});

test('a login is bound once for each sign-in, and again after a failure', async () => {
  const { services, api } = await paired();
  let generation = 1;
  const bindLogin = createLoginBinding({
    api,
    signedIn: () => true,
    generation: () => generation,
    deviceToken: async () => 'secret',
  });
  const sentAfter = async (state: 'ready' | 'not_running') => {
    await bindLogin({ ...CHECKING, state, thisMacId: 'device-macbook' });
    return services.received.length;
  };
  services.disturb('PUT /agents/desktop/devices/{deviceId}/login', { status: 403 });
  expect(await sentAfter('not_running')).toBe(0);
  expect([await sentAfter('ready'), await sentAfter('ready'), await sentAfter('ready')]).toEqual([1, 2, 2]);
  generation = 2;
  expect(await sentAfter('ready')).toBe(3);
});
