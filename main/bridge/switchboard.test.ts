import { describe, expect, test } from 'vitest';
import type { AuthState } from '../account/auth-state.ts';
import type { ServiceOf } from './handler.ts';
import { createBridgeObject } from './preload/page-bridge.ts';
import { createSenderCheck } from './sender-check.ts';
import { type PageServices, type RequestRegistry, registerIpcHandlers } from './switchboard.ts';
import type { IpcInvoke } from './tables/requests.ts';

const PAGE = 'file:///app/pages/window/index.html';
const signedOut: AuthState = { status: 'signed_out', environment: 'dev' };

/** The two sides joined without a platform between them; it reports failures as the platform does. */
function joined(frameUrl = `${PAGE}?window=2#/todos`) {
  const listeners = new Map<string, Parameters<RequestRegistry['handle']>[1]>();
  const events = new Map<string, (event: unknown, payload: unknown) => void>();
  const calls: unknown[][] = [];
  const answer =
    (name: string) =>
    (...args: unknown[]) => {
      calls.push([name, ...args]);
      return signedOut;
    };
  const auth = new Proxy({}, { get: (_, name) => answer(String(name)) }) as ServiceOf<typeof IpcInvoke.auth>;
  const services: PageServices = {
    isTrustedSender: createSenderCheck({ kind: 'file', path: '/app/pages/window/index.html' }),
    auth,
  };
  registerIpcHandlers({ handle: (channel, listener) => listeners.set(channel, listener) }, services);
  const request = { senderFrame: { url: frameUrl, parent: null }, sender: { id: 3, once: () => undefined } };
  const bridge = createBridgeObject(
    {
      invoke: async (channel, ...args) => {
        try {
          return await listeners.get(channel)?.(request, ...args);
        } catch (failure) {
          throw new Error(`Error invoking remote method '${channel}': ${failure}`);
        }
      },
      on: (channel, listener) => events.set(channel, listener),
      sendSync: (channel) => (channel.endsWith('language') ? 'fr-FR' : true),
    },
    ['--noriva-hour-cycle=h12'],
  );
  return { bridge, calls, send: (channel: string, payload: unknown) => events.get(channel)?.({}, payload) };
}

describe('a request', () => {
  test('reaches its service with what the checks made of its arguments, and no more', async () => {
    const { bridge, calls } = joined();
    await expect(bridge.auth.sendEmailCode('  mika@example.com ')).resolves.toEqual(signedOut);
    await (bridge.auth.submitEmailCode as (...args: unknown[]) => unknown)('012345', 'more');
    await bridge.auth.submitAccountFields({ first_name: 'Mika', legal_accepted: 'true' }, 0);
    expect(calls).toEqual([
      ['sendEmailCode', 'mika@example.com'],
      ['submitEmailCode', '012345'],
      ['submitAccountFields', { first_name: 'Mika', legal_accepted: 'true' }, 0],
    ]);
  });

  test.each<[keyof typeof IpcInvoke.auth, unknown[], string]>([
    ['sendEmailCode', ['mika@example'], 'Invalid email address.'],
    ['sendEmailCode', [`${'a'.repeat(250)}@b.cd`], 'Invalid email address.'],
    ['submitEmailCode', ['12345'], 'Invalid code.'],
    ['submitAccountFields', [['password'], 1], 'Invalid account fields.'],
    ['submitAccountFields', [{ first_name: 5, nickname: 'B' }, 1], 'Invalid account field.'],
    ['submitAccountFields', [{ first_name: 'A' }, '3'], 'Invalid sign-in generation.'],
    ['submitAccountFields', [{ first_name: 'A' }, 2.5], 'Invalid sign-in.'],
    ['signInWithBrowser', ['toString'], 'Invalid provider.'],
  ])('%s with %j fails with %s', async (operation, args, text) => {
    const { bridge, calls } = joined();
    const call = bridge.auth[operation] as (...args: unknown[]) => Promise<unknown>;
    await expect(call(...args)).rejects.toThrow(new Error(text));
    expect(calls).toEqual([]);
  });

  test.each([
    'file:///app/pages/dictation-bar/index.html',
    'https://app/pages/window/index.html',
    'nonsense',
  ])('from %s is refused before anything else', async (frameUrl) => {
    await expect(joined(frameUrl).bridge.auth.submitEmailCode('no code')).rejects.toThrow(
      'Untrusted sender.',
    );
  });
});

test('an event reaches all who followed it when it came', () => {
  const { bridge, send } = joined();
  const heard: string[] = [];
  const stopSecond = { now: () => {} };
  bridge.auth.onChange(() => {
    heard.push('first');
    stopSecond.now();
  });
  stopSecond.now = bridge.auth.onChange(({ status }) => heard.push(`second ${status}`));
  send('authChanged', signedOut);
  send('authChanged', signedOut);
  expect(heard).toEqual(['first', 'second signed_out', 'first']);
});

test('facts that the core answers oddly have their plain values', () => {
  expect(joined().bridge).toMatchObject({ language: 'en-US', firstPage: true, hourCycle: 'h12' });
});
