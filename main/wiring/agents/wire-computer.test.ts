import { existsSync } from 'node:fs';
import { expect, test, vi } from 'vitest';
import { createDeviceWording } from '../../../catalogs/device-wording.ts';
import { MIKA, startSetting } from '../../../standins/services/back-end/client.fixture.ts';
import { emptyHome } from '../../agents/state-folder/home.fixture.ts';
import { type ComputerSurroundings, wireComputer } from './wire-computer.ts';

/** Mika has signed in on a computer that isn't hers yet. `meanwhile` happens while the daemon pairs it. */
async function unconnected(overrides: Partial<ComputerSurroundings>, meanwhile = async () => {}) {
  const { clientOf } = await startSetting();
  const { stateDir, file, at } = emptyHome();
  const computer = wireComputer({
    api: clientOf(MIKA),
    apiUrl: 'https://api.example',
    stateDir,
    wording: createDeviceWording({ windows: false, language: () => 'en-US' }),
    generation: () => 1,
    signedIn: () => true,
    core: {
      async pair() {
        await meanwhile();
        file('state/credentials.json', { deviceId: 'device-macbook' });
      },
      async unpair() {},
      refresh() {},
    },
    agentsChanged() {},
    refreshMenus() {},
    refreshConversations() {},
    ...overrides,
  });
  return { computer, file, isDraining: () => existsSync(at('state/draining.json')) };
}

test('connecting ends the draining of the last sign-out', async () => {
  const { computer, file, isDraining } = await unconnected({});
  file('state/draining.json', { deviceId: 'earlier' });
  await computer.pages.connectThisMac();
  expect([computer.pages.getStatus().state, isDraining()]).toEqual(['ready', false]);
});

test('a computer does not stay with an account that signed out while it was being paired', async () => {
  let signedIn = true;
  const { computer, isDraining } = await unconnected(
    { signedIn: () => signedIn, generation: () => (signedIn ? 1 : 2) },
    async (): Promise<void> => {
      await computer.beginDraining();
      signedIn = false;
    },
  );
  await computer.pages.connectThisMac();
  expect(isDraining()).toBe(true);
});

test('a menu that cannot be built keeps the computer from nothing', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const refreshConversations = vi.fn();
  const { computer } = await unconnected({
    refreshMenus: () => expect.unreachable(),
    refreshConversations,
  });
  await computer.agentsStatus.refresh();
  await expect.poll(() => refreshConversations).toHaveBeenCalledOnce();
  await computer.pages.connectThisMac();
});
