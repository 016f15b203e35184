import { describe, expect, test } from 'vitest';
import { ENVIRONMENTS } from './build-settings.ts';
import { adoptDesktopHome, clerkFrontendApi, resolveEnvironment } from './environments.ts';

describe('resolveEnvironment', () => {
  test.each([
    [' Staging ', true, 'staging'],
    ['PRODUCTION', false, 'prod'],
    ['Prod', false, 'prod'],
    [undefined, true, 'prod'],
    ['   ', true, 'prod'],
    [undefined, false, 'dev'],
    ['', false, 'dev'],
  ])('reads %j in a packaged build (%s) as %s', (value, isPackaged, name) => {
    expect(resolveEnvironment(value, isPackaged).name).toBe(name);
  });

  test('refuses anything else, and repeats it as it was set', () => {
    expect(() => resolveEnvironment(' Test', true)).toThrow(
      'Unknown NORIVA_ENV " Test". Use dev, staging or prod.',
    );
  });
});

describe('clerkFrontendApi', () => {
  const keyFor = (text: string) => `pk_test_${Buffer.from(text).toString('base64')}`;

  test('finds the address in the key of every environment', () => {
    expect(Object.values(ENVIRONMENTS).map((each) => clerkFrontendApi(each.clerkPublishableKey))).toEqual([
      'https://shared.clerk.accounts.noriva.example',
      'https://shared.clerk.accounts.noriva.example',
      'https://noriva.example',
    ]);
  });

  test.each([
    ['upper case', keyFor('Clerk.example$')],
    ['an underscore', keyFor('clerk_1.example$')],
    ['no closing sign', keyFor('clerk.example')],
    ['a path', keyFor('clerk.example/path$')],
    ['no host', keyFor('$')],
    ['another prefix', keyFor('clerk.example$').replace('pk_test_', 'sk_test_')],
    ['nothing after the prefix', 'pk_live_'],
  ])('refuses a key with %s', (_fault, key) => {
    expect(() => clerkFrontendApi(key)).toThrow('Invalid Clerk publishable key.');
  });
});

describe('adoptDesktopHome', () => {
  const internal = 'Noriva Internal';
  test.each([
    ['prod', 'Noriva', {}, { NORIVA_DESKTOP_HOME: '/home/mika/.noriva-desktop-prod' }],
    [
      'prod',
      internal,
      {},
      { NORIVA_DESKTOP_HOME: '/home/mika/.noriva-desktop-internal', NORIVA_DESKTOP_PROFILE: 'internal' },
    ],
    ['staging', internal, {}, { NORIVA_DESKTOP_PROFILE: 'internal' }],
    ['dev', 'Noriva', {}, {}],
    ['prod', 'Noriva', { NORIVA_DESKTOP_HOME: '/elsewhere' }, { NORIVA_DESKTOP_HOME: '/elsewhere' }],
  ] as const)('%s of %s, given %j, has %j', (name, appName, given, expected) => {
    const env: NodeJS.ProcessEnv = { ...given };
    adoptDesktopHome(ENVIRONMENTS[name], { env, home: '/home/mika', appName });
    expect(env).toEqual(expected);
  });
});
