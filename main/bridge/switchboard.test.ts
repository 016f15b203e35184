/*
 * Sends requests and events through a bridge joined to fake services, which note each call in
 * `calls`. A request passes the sender check, then the argument checks, then reaches its service;
 * the tests stop it at each of these stages and look at what was called. Events go the other way,
 * from `send` to the page's listeners.
 */
import { describe, expect, test } from 'vitest';
import type { AuthState } from '../account/sign-in/auth-state.ts';
import { DownloadFailed } from '../files/cache/download.ts';
import { UploadRejected } from '../files/upload-rejected.ts';
import { joinBridge, operationAt, PAGE } from './joined-bridge.fixture.ts';

const signedOut: AuthState = { status: 'signed_out', environment: 'dev' };

describe('a request', () => {
  test('reaches its service with what the checks made of its arguments, and its answer comes back', async () => {
    const { bridge, calls } = joinBridge({ answers: { 'auth.sendEmailCode': () => signedOut } });
    await expect(bridge.auth.sendEmailCode('  mika@example.com ')).resolves.toEqual(signedOut);
    // The surplus argument is dropped before the service is called, and the address above arrives
    // without its outer spaces.
    await operationAt(bridge, 'auth.submitEmailCode')('012345', 'more than it takes');
    await bridge.auth.submitAccountFields({ first_name: 'Mika', legal_accepted: 'true' }, 0);
    expect(calls).toEqual([
      ['auth.sendEmailCode', 'mika@example.com'],
      ['auth.submitEmailCode', '012345'],
      ['auth.submitAccountFields', { first_name: 'Mika', legal_accepted: 'true' }, 0],
    ]);
  });

  test('that belongs to a window says which one asked', async () => {
    const { bridge, calls } = joinBridge();
    await bridge.layout.get();
    // Without a sender there is no window to name, yet the request still has to resolve.
    await joinBridge({ request: { sender: undefined } }).bridge.window.getState();
    expect(calls).toEqual([['layout.get', 3]]);
  });

  test.each([
    ['another page', { frameUrl: 'file:///app/pages/dictation-bar/index.html' }],
    ['another server', { frameUrl: 'https://app/pages/window/index.html' }],
    ['an address that is none', { frameUrl: 'nonsense' }],
    ['a frame inside the page', { request: { senderFrame: { url: 'about:srcdoc', parent: {} } } }],
    ['a window that is gone', { request: { senderFrame: null } }],
  ])('from %s is refused before anything else', async (_from, options) => {
    const { bridge, calls } = joinBridge(options);
    // The argument is no valid code either, so the sender's error shows that the sender is checked
    // before the arguments.
    await expect(bridge.auth.submitEmailCode('no code')).rejects.toThrow(new Error('Untrusted sender.'));
    await expect(bridge.general.get()).rejects.toThrow(new Error('Untrusted sender.'));
    expect(calls).toEqual([]);
  });

  test('that fails says why in the service’s words alone', async () => {
    // Whichever class of error the service rejects with, the page gets a plain Error with the same
    // text.
    for (const Failure of [Error, UploadRejected, DownloadFailed]) {
      const refuse = () => Promise.reject(new Failure('There is no room left.'));
      const { bridge } = joinBridge({ answers: { 'files.capabilities': refuse } });
      await expect(bridge.files.capabilities()).rejects.toThrow(new Error('There is no room left.'));
    }
  });

  test('for core usage is taken from a window’s own page only, never from a frame inside it', async () => {
    // The frame shows the trusted page's own address and so passes the general sender check; its
    // parent is what makes the core usage handlers refuse it.
    const inner = joinBridge({ request: { senderFrame: { url: PAGE, parent: {} } } });
    await expect(operationAt(inner.bridge, 'coreUsage.append')({}, {})).rejects.toThrow(
      new Error('Invalid core usage frame.'),
    );
    const windowless = joinBridge({ request: { sender: undefined } });
    await expect(windowless.bridge.coreUsage.context()).rejects.toThrow('Invalid core usage frame.');
    expect([...inner.calls, ...windowless.calls]).toEqual([]);
  });
});

describe('without a service that may be absent', () => {
  // A missing service must not keep the other families from being registered. Here reading the
  // context and opening the ring setup resolve to undefined, while appending usage rejects, since
  // its data would be lost silently otherwise.
  test('its handlers say what then is, and the others are answered', async () => {
    const { bridge, calls } = joinBridge({ without: ['coreUsage', 'openRingSetup'] });
    await expect(bridge.coreUsage.context()).resolves.toBeUndefined();
    await expect(operationAt(bridge, 'coreUsage.append')({}, {})).rejects.toThrow(
      'Core usage is unavailable.',
    );
    await expect(bridge.dictation.openRingSetup()).resolves.toBeUndefined();
    await bridge.needsYou.get();
    expect(calls).toEqual([['needsYou.get']]);
  });
});

test('an event reaches all who followed it when it came', () => {
  const { bridge, send } = joinBridge();
  const heard: string[] = [];
  // The first listener needs the second's stop function before that exists, so it calls through
  // this object, which does nothing until the function is put in.
  const stopSecond = { now: () => {} };
  bridge.auth.onChange(() => {
    heard.push('first');
    stopSecond.now();
  });
  stopSecond.now = bridge.auth.onChange(({ status }) => heard.push(`second ${status}`));
  send('authChanged', signedOut);
  send('authChanged', signedOut);
  // The second listener is stopped during the first event but still hears it, and misses the next
  // one. The first listener calls the stop again then, so stopping twice must do no harm.
  expect(heard).toEqual(['first', 'second signed_out', 'first']);
});

test('an event that says nothing more calls its listeners without an argument', () => {
  const { bridge, send } = joinBridge();
  const heard: unknown[][] = [];
  bridge.app.onToggleList((...payload: unknown[]) => heard.push(payload));
  send('toggleList');
  // One call with an empty argument list; a passed undefined would show as an entry of its own.
  expect(heard).toEqual([[]]);
});

test('facts that the core answers oddly have their plain values', () => {
  expect(joinBridge().bridge).toMatchObject({ language: 'en-US', firstPage: true, hourCycle: 'h12' });
});
