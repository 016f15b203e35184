import { beforeEach, describe, expect, test, vi } from 'vitest';
import type { AccountProfile } from '../sign-in/auth-state.ts';
import type { UserResource } from '../sign-in/clerk-resources.ts';
import { FrontendApiError } from '../sign-in/frontend-api.ts';
import { gate, type Run, type SignInSetting, signInSetting } from '../sign-in/sign-in.fixture.ts';
import { AuthRequiredError } from '../sign-in/sign-in-errors.ts';
import { pictureOf, profileOf } from './provider-profile.ts';

const READ = 'GET /v1/me';
const RENAME = 'PATCH /v1/me';

let setting: SignInSetting;
beforeEach(async () => {
  setting = await signInSetting();
});

function accountsIn({ states }: Run): (AccountProfile | undefined)[] {
  return states.map((state) => (state.status === 'signed_in' ? state.account : undefined));
}

test('a new name shows at once and stays, though an older answer arrives late', async () => {
  await setting.signedIn();
  const run = setting.run();
  const late = gate();
  setting.services.disturb(READ, { heldBy: () => late.opened });
  await run.auth.init();
  await run.auth.setName('Mika', 'Sato');
  late.open();
  await run.auth.setName('Mika ', '');

  const names = accountsIn(run).map((account) => account?.name);
  expect(names.filter((name, index) => name !== names[index - 1])).toEqual([
    'Mika Aoyama',
    'Mika Sato',
    'Mika',
  ]);
  expect(run.auth.getState()).toMatchObject({ account: { name: 'Mika', firstName: 'Mika' } });
});

test('a refused name goes back, and a session that ended signs out', async () => {
  const run = await setting.signedIn();
  run.states.length = 0;
  setting.services.disturb(RENAME, { status: 422, detail: { code: 'form_param_invalid' } });
  await expect(run.auth.setName('Mika', 'Sato')).rejects.toEqual(
    new FrontendApiError(422, 'form_param_invalid'),
  );
  expect(accountsIn(run).map((account) => account?.name)).toEqual(['Mika Sato', 'Mika Aoyama']);

  setting.services.disturb(RENAME, { status: 401 });
  await expect(run.auth.setName('Mika', 'Sato')).rejects.toEqual(new FrontendApiError(401));
  expect(run.auth.getState().status).toBe('signed_out');
  await expect(run.auth.setName('Mika', 'Sato')).rejects.toThrow(AuthRequiredError);
});

test('a name that the provider took counts, also where its new token can not be written down', async () => {
  const run = await setting.signedIn();
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  setting.keyStore.locked = true;
  await run.auth.setName('Mika', 'Sato');
  expect(run.auth.getState()).toMatchObject({ account: { name: 'Mika Sato' } });
});

test('the preview of a new picture stays until the picture can be loaded', async () => {
  let failures = 0;
  const run = await setting.signedIn({
    loadAvatar: async (address) => {
      if (failures-- > 0) throw new TypeError('fetch failed');
      return `data:,${address}`;
    },
  });
  const former = accountsIn(run).at(-1)?.avatar;
  failures = 3;
  const preview = 'data:image/jpeg;base64,cHJldmlldw==';
  await run.auth.setPhoto({ bytes: Buffer.from('preview'), type: 'image/jpeg' }, preview);
  for (const pause of [2000, 4000, 8000]) {
    await vi.waitUntil(() => setting.clock.untilNext() === pause, { interval: 1 });
    expect(run.auth.getState()).toMatchObject({ account: { avatar: preview } });
    setting.clock.pass(pause);
  }
  const loaded = await run.shown((state) => 'account' in state && state.account?.avatar !== preview);
  expect(loaded).not.toMatchObject({ account: { avatar: former } });
});

describe('a profile', () => {
  const user: UserResource = {
    id: 'mika',
    first_name: ' Mika ',
    last_name: '  ',
    email_addresses: [
      { id: 'old', email_address: 'old@aoyama.example' },
      { id: 'new', email_address: 'mika@aoyama.example' },
    ],
    primary_email_address_id: 'new',
  };

  test('leaves out what is blank', () => {
    expect(profileOf(user, undefined)).toEqual({
      name: 'Mika',
      firstName: 'Mika',
      email: 'mika@aoyama.example',
    });
    expect(profileOf({ ...user, primary_email_address_id: undefined }, '')).toMatchObject({
      email: 'old@aoyama.example',
    });
    expect(profileOf({ id: 'mika', email_addresses: [] }, 'data:')).toBeUndefined();
  });

  test.each<[Partial<UserResource>, string | undefined]>([
    [{ image_url: 'https://img.clerk.com/abc' }, 'https://img.clerk.com/abc'],
    [{ image_url: 'https://img.clerk.com/abc', has_image: false }, undefined],
    [
      {
        image_url: `https://img.clerk.com/${Buffer.from('{"type":"default","iid":"1"}').toString('base64')}`,
      },
      undefined,
    ],
    [{}, undefined],
  ])('has the picture of %j: %s', (picture, address) => {
    expect(pictureOf({ ...user, ...picture })).toBe(address);
  });
});
