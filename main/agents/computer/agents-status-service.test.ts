import { expect, test, vi } from 'vitest';
import { MIKA, startSetting } from '../../../standins/services/back-end/client.fixture.ts';
import type { Pairing } from '../state-folder/credentials.ts';
import { createAgentsStatus } from './agents-status-service.ts';
import { deviceOf } from './computer-rows.ts';

const LIST = 'GET /agents/desktop/devices';

async function reading(pairing: Pairing | undefined) {
  const { services, clientOf } = await startSetting();
  vi.spyOn(console, 'error').mockReturnValue();
  const here = { generation: 1, paused: new Set<string>() };
  const onChange = vi.fn();
  const status = createAgentsStatus({
    api: clientOf(MIKA),
    pairing: async () => pairing,
    paused: async () => here.paused,
    generation: () => here.generation,
    onChange,
    macName: () => 'Mika’s MacBook Pro',
    wording: { onAny: (text) => text },
  });
  return { services, status, here, onChange, account: services.accountOf(MIKA) };
}

test.each([
  [undefined, 'not_set_up', undefined],
  [{ deviceId: 'device-macbook' }, 'ready', 'device-macbook'],
  [{ deviceId: 'removed', deviceName: 'Mika’s MacBook Pro' }, 'not_set_up', undefined],
  [{ deviceName: 'Mac mini in the office' }, 'not_running', 'device-mini'],
  [{}, 'ready', 'device-macbook'],
])('with the pairing %o this computer is %o', async (pairing, state, id) => {
  const read = await (await reading(pairing)).status.refresh();
  expect([read.state, read.thisMacId, read.devices.length]).toEqual([state, id, 2]);
});

test.each([
  [undefined, 'not_set_up'],
  [{ deviceId: 'device-macbook' }, 'checking'],
])('before any list could be read, the pairing %o means %o', async (pairing, state) => {
  const { services, status } = await reading(pairing);
  services.disturb(LIST, { status: 403 });
  await expect(status.sync()).rejects.toThrow('could not be listed');
  expect(status.get().state).toBe(state);
});

test('a failed read keeps the last list and its plans, and shows a pause in this computer’s row only', async () => {
  const { services, status, here, onChange } = await reading({ deviceId: 'device-macbook' });
  await status.refresh();
  await status.refresh();
  expect(onChange).toHaveBeenCalledOnce();
  status.applyPlan({ id: 'new', sessionId: 's', status: 'proposed', steps: [] });
  status.applyPlan({ id: 'new', sessionId: 's', status: 'running', steps: [] });
  here.paused.add('codex');
  services.disturb(LIST, { status: 403 });
  const { providers, devices, plans } = await status.refresh();
  expect([providers?.codex?.paused, ...devices.map((row) => row.providers?.codex?.paused)]).toEqual([
    true,
    true,
    undefined,
  ]);
  expect(plans?.filter(({ id }) => id === 'new')).toEqual([plans?.[0]]);
  expect(plans?.[0]?.status).toBe('running');
});

test('a plan that was approved while the list was read does not ask for approval again', async () => {
  const { services, status } = await reading({ deviceId: 'device-macbook' });
  const plan = { id: 'plan', sessionId: 's', status: 'proposed', steps: [] };
  services.accountOf(MIKA).plans.push(plan);
  await status.refresh();
  const held = services.hold(LIST);
  const read = status.refresh();
  await held.arrived;
  status.applyPlan({ ...plan, status: 'running' });
  held.release();
  expect((await read).plans).toMatchObject([{ id: 'plan', status: 'running' }]);
});

test('a fresh sign-in shows until the back end says anything new of that agent', async () => {
  const { status, account } = await reading({ deviceId: 'device-mini' });
  await status.refresh();
  status.confirmSignIn('claude', { available: true, signedIn: true });
  status.confirmSignIn('claude', { available: true, signedIn: true, version: '3' });
  const confirmed = { available: true, signedIn: true, version: '3', source: 'terminal' };
  expect((await status.refresh()).devices[1]?.providers?.claude).toEqual(confirmed);
  account.computers = [{ deviceId: 'device-mini', providers: { claude: { availability: 'not_installed' } } }];
  expect((await status.refresh()).providers?.claude).toEqual({ available: false, missing: true });
});

test('a read of an account that left shows nothing, and does not stand in for the next one’s', async () => {
  const { services, status, here, account, onChange } = await reading({ deviceId: 'device-macbook' });
  const held = services.hold(LIST);
  const old = status.refresh();
  await held.arrived;
  here.generation += 1;
  account.computers = [];
  expect((await status.refresh()).state).toBe('not_set_up');
  held.release();
  await old;
  expect(onChange).toHaveBeenCalledOnce();
});

test.each([
  [undefined, undefined],
  [[], true],
  [[{ id: 'a', label: 'a' }], undefined],
  [
    [
      { id: 'a', label: 'a' },
      { id: 'b', label: 'b' },
    ],
    true,
  ],
  [
    [
      { id: 'a', label: 'a' },
      { id: 'b', label: 'b', default: true },
    ],
    undefined,
  ],
])('a computer with the folders %j needs one chosen: %o', (workspaces, needsFolder) => {
  expect(deviceOf({ deviceId: 'd', workspaces }).needsFolder).toBe(needsFolder);
});

test('limits, usage and models are read for each agent that has any', () => {
  const resetsAt = '2026-10-05T10:00:00Z';
  const quill = {
    limit: { resetsAt: 'soon' },
    limits: { large: { resetsAt } },
    usage: { windows: [{ minutes: 300, percent: 4, resetsAt }, 'odd'] },
    models: [{ id: 'large', label: 'Large', efforts: [], isDefault: false }],
  };
  const at = Date.parse(resetsAt);
  const providers = { 'acp:quill': quill, codex: { usage: { windows: [] } }, unknown: quill };
  expect(deviceOf({ deviceId: 'd', name: 'Desk', providers })).toStrictEqual({
    deviceId: 'd',
    name: 'Desk',
    online: false,
    models: { 'acp:quill': [{ id: 'large', label: 'Large' }] },
    limits: { 'acp:quill': {} },
    modelLimits: { 'acp:quill': { large: { resetsAt: at } } },
    usage: { 'acp:quill': { windows: [{ minutes: 300, percent: 4, resetsAt: at }] } },
    providers: {
      claude: { available: false },
      codex: { available: false },
      'acp:quill': { available: false },
    },
  });
});
