/** The sign-in service with real files, against the stand-in sign-in provider, on a clock that a test moves. */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished, vi } from 'vitest';
import { standInAddress } from '../../../standins/services/addresses.ts';
import { type Services, startServices } from '../../../standins/services/services.ts';
import { EMAILED_CODE } from '../../../standins/services/sign-in/emailed-code.ts';
import { createHandClock, type HandClock } from '../../base/fixtures/hand-clock.fixture.ts';
import { untraced } from '../../base/trace.ts';
import { ENVIRONMENTS } from '../build-settings.ts';
import { clerkFrontendApi } from '../environments.ts';
import { loadAvatar } from '../profile/avatar.ts';
import type { AuthState } from './auth-state.ts';
import { freeRedirect } from './free-redirect.fixture.ts';
import { createFrontendApi } from './frontend-api.ts';
import { type AuthService, type AuthServiceDeps, createAuthService } from './sign-in-service.ts';
import { createEncryptedTokenVault, type TokenVault } from './token-vault.ts';

export const MIKA = 'mika@aoyama.example';

export interface Run {
  auth: AuthService;
  vault: TokenVault;
  /** Every state that was published, oldest first. */
  states: AuthState[];
  /** Resolves with the first state from now on, or the present one, that fits. */
  shown: (fits: (state: AuthState) => boolean) => Promise<AuthState>;
}

export interface SignInSetting {
  services: Services;
  clock: HandClock;
  vaultPath: string;
  /**
   * Meant to be changed in the middle of a test: the cipher reads it at each check, so runs
   * already started are affected too.
   */
  keyStore: { locked: boolean };
  /** Starts the application on this computer, again with what the last run has left. */
  run: (overrides?: Partial<AuthServiceDeps>) => Run;
  /** A run in which Mika has signed in, and her profile has been read. */
  signedIn: (overrides?: Partial<AuthServiceDeps>) => Promise<Run>;
  /** The requests that reached the provider since this was last asked. */
  asked: () => string[];
  fetch: typeof fetch;
}

/**
 * Has to be called from a test or its `beforeEach`, because `onTestFinished` ties the clean-up to
 * the test under way.
 */
export async function signInSetting(): Promise<SignInSetting> {
  const clock = createHandClock();
  const services = await startServices({ now: clock.now });
  const folder = mkdtempSync(join(tmpdir(), 'sign-in-'));
  vi.spyOn(console, 'log').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  onTestFinished(async () => {
    await services.stop();
    rmSync(folder, { recursive: true });
  });

  const target = ENVIRONMENTS.staging;
  // The `auth` folder does not exist yet, so storing the first credential also has to create it.
  const vaultPath = join(folder, 'auth', 'staging.bin');
  const keyStore = { locked: false };
  const redirectUri = await freeRedirect();
  // Takes addresses as text or `URL`. A `Request` object would turn into "[object Request]" here
  // and lose its address.
  const ledFetch: typeof fetch = (input, init) => fetch(standInAddress(String(input), services.origin), init);
  let seen = 0;

  function run(overrides?: Partial<AuthServiceDeps>): Run {
    // Each run has a vault object of its own on the shared path, so a later run knows only what
    // was written to disk.
    const vault = createEncryptedTokenVault({
      filePath: vaultPath,
      cipher: {
        isEncryptionAvailable: () => !keyStore.locked,
        // The text is stored as its plain bytes, and `String` on a buffer reads them back as
        // UTF-8.
        encryptString: (text) => Buffer.from(text),
        decryptString: String,
      },
      platform: 'darwin',
      ready: Promise.resolve(),
    });
    const auth = createAuthService({
      target,
      vault,
      fapi: createFrontendApi({ baseUrl: clerkFrontendApi(target.clerkPublishableKey), fetch: ledFetch }),
      // The defaults from here on let every step succeed or do nothing. The overrides are spread
      // last, so a test replaces just the part it is about.
      openBrowser: async () => {},
      returnedFromBrowser: () => {},
      loadAvatar: (address) => loadAvatar(address, ledFetch),
      initializeAccount: async () => {},
      beforeSignOut: async () => true,
      trace: untraced,
      now: clock.now,
      schedule: clock.schedule,
      redirectUri,
      ...overrides,
    });
    const states: AuthState[] = [];
    // Subscribes before the run is handed out, so no change is missed. The state that the service
    // starts with is not in the list.
    auth.onChange((state) => states.push(state));
    return { auth, vault, states, shown: (fits) => stateThat(auth, fits) };
  }

  return {
    services,
    clock,
    vaultPath,
    keyStore,
    run,
    async signedIn(overrides) {
      const started = run(overrides);
      await started.auth.sendEmailCode(MIKA);
      await started.auth.submitEmailCode(EMAILED_CODE);
      // The code is accepted before the profile has arrived. Without this wait, its later
      // publication could slip into a test that counts changes.
      await started.shown((state) => state.status === 'signed_in' && state.account?.avatar !== undefined);
      return started;
    },
    asked() {
      // With three requests seen and five received, this returns the last two, and the next call
      // starts after the fifth.
      const requests = services.received.slice(seen).map(({ method, url }) => `${method} ${url.pathname}`);
      seen = services.received.length;
      return requests;
    },
    fetch: ledFetch,
  };
}

/**
 * Looks at the present state first and subscribes in the same turn, so no change falls in between.
 * If nothing ever fits, the promise stays open and the test runs into its time limit.
 */
function stateThat(auth: AuthService, fits: (state: AuthState) => boolean): Promise<AuthState> {
  return new Promise((resolve) => {
    if (fits(auth.getState())) return resolve(auth.getState());
    const stop = auth.onChange((state) => {
      if (!fits(state)) return;
      stop();
      resolve(state);
    });
  });
}

/** Holds an answer back until it is let go. */
export function gate(): { opened: Promise<void>; open: () => void } {
  let open = () => {};
  const opened = new Promise<void>((resolve) => {
    // A promise runs its executor at once, so `open` is the real function by the time it is
    // returned.
    open = resolve;
  });
  return { opened, open };
}
