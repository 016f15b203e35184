import { setImmediate as settled } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import type { AuthState } from '../../account/sign-in/auth-state.ts';
import { createSignInReaction, type SignInReactionDeps } from './sign-in-reaction.ts';

const OUT: AuthState = { status: 'signed_out', environment: 'dev' };
const IN: AuthState = { status: 'signed_in', environment: 'dev' };
const CODE: AuthState = {
  status: 'signing_in',
  step: 'email_code',
  email: 'mika@aoyama.example',
  environment: 'dev',
};

function core(overrides: Partial<SignInReactionDeps> = {}) {
  const told: string[] = [];
  const tell = (what: string) => () => void told.push(what);
  const reaction = createSignInReaction({
    coreUsage: { resume: tell('count use'), close: tell('count no use') },
    telemetryAccountId: async () => undefined,
    refreshMenus: tell('menus'),
    authChanged: ({ status }) => told.push(`windows: ${status}`),
    needsYou: { refreshSettings: tell('what waits') },
    refreshFeatures: tell('features'),
    experiments: { refresh: tell('read the flags') },
    learn: { read: tell('read the first steps') },
    windows: { resetTabs: tell('reset the tabs') },
    dictation: { keepAll: tell('keep what is being said') },
    localData: { erase: tell('erase the mirror') },
    guideWindow: { end: tell('end the guide') },
    liveMeetings: { reset: () => undefined },
    liveAsk: { reset: () => undefined },
    forgetLanguage: () => undefined,
    quietBanners: { closeAll: () => undefined },
    liveSession: { resume: () => undefined, reset: () => undefined },
    refreshConversations: () => undefined,
    autoConnect: { reconcile: () => undefined },
    agentsStatus: { refresh: () => undefined, reset: () => undefined },
    connectorAuthorization: { closeAll: tell('close connector browsers') },
    chat: { start: tell('open the chat'), close: tell('close the chat') },
    files: { clear: tell('clear files') },
    outputCopies: { clear: () => undefined },
    neighborCopies: { clear: () => undefined },
    outputs: { reset: () => undefined },
    htmlSandbox: { closeAll: () => undefined },
    meetingCapture: { reconcile() {} },
    meetingHost: undefined,
    connectors: { warm: () => undefined },
    liveSync: { close: () => undefined },
    voice: { reset: () => undefined },
    openTurns: { clear: () => undefined },
    currentConversation: { close: () => undefined },
    placeMaps: { clear: () => undefined },
    macLocation: { clear: () => undefined },
    ...overrides,
  });
  return { ...reaction, told };
}

test('tells the services what begins and what ends with each state', () => {
  const { react, signedIn, told } = core();
  const during = (state: AuthState) => {
    told.length = 0;
    react(state);
    return [...told];
  };
  const leaving = ['count no use', 'close connector browsers'];
  const following = ['what waits', 'features'];
  const beginning = [...following, 'read the flags', 'open the chat', 'read the first steps'];
  const forgetting = ['close the chat', 'reset the tabs', 'erase the mirror', 'clear files', 'end the guide'];
  expect(during(OUT)).toEqual([...leaving, 'windows: signed_out', ...following, ...forgetting]);
  expect(during(CODE)).toEqual([...leaving, 'windows: signing_in', ...following]);
  expect(during(IN)).toEqual(['count use', 'menus', 'windows: signed_in', ...beginning]);
  expect(signedIn()).toBe(true);
  // A new name or picture is published as the same state again.
  expect(during(IN)).toEqual(['count use', 'windows: signed_in', ...beginning]);
  expect(during(OUT)).toEqual([...leaving, 'menus', 'windows: signed_out', ...following, ...forgetting]);
  during(IN);
  const ended = { ...OUT, error: 'Your sign-in ended.' };
  expect(during(ended)[0]).toBe('keep what is being said');
});

test('a service that fails keeps no other from forgetting the account', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const { react, told } = core({
    chat: {
      start: () => undefined,
      close() {
        throw new Error('at once');
      },
    },
    outputs: { reset: () => Promise.reject(new Error('later')) },
  });
  react(OUT);
  await settled();
  expect(told.slice(-3)).toEqual(['erase the mirror', 'clear files', 'end the guide']);
  expect(console.warn).toHaveBeenCalledTimes(2);
});
