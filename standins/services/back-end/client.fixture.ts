/** The application's own client, signed in at the stand-in services, on a clock that a test moves. */
import { onTestFinished, vi } from 'vitest';
import { createQuarroApi, type QuarroApi } from '../../../main/account/back-end/back-end-client.ts';
import { ENVIRONMENTS } from '../../../main/account/build-settings.ts';
import { createHandClock, type HandClock } from '../../../main/base/fixtures/hand-clock.fixture.ts';
import { network } from '../network.ts';
import { type Services, startServices } from '../services.ts';
import { sessionToken } from '../sign-in/session-token.ts';

export const MIKA = 'user_mika';
export const JONAS = 'user_jonas';

export interface Setting {
  services: Services;
  clock: HandClock;
  /** Somebody's client. */
  clientOf: (personId: string) => QuarroApi;
}

/**
 * Services and clients share one clock, so moving it ages tokens and signed addresses and brings
 * on a client's scheduled retries together. Call it from a test or its beforeEach, because the
 * cleaning up hangs on onTestFinished.
 */
export async function startSetting(): Promise<Setting> {
  const clock = createHandClock();
  const services = await startServices({ now: clock.now });
  // Comes after the start, as the origin is known only then.
  vi.stubEnv('NORIVA_SERVICES', services.origin);
  onTestFinished(async () => {
    vi.unstubAllEnvs();
    await services.stop();
  });

  return {
    services,
    clock,
    clientOf(personId) {
      const session = `session of ${personId}`;
      // The session is entered before the client can ask for anything, so each token names a
      // session that is listed.
      services.signIn.clients.push({ tokens: [], sessions: [{ id: session, personId }] });
      return createQuarroApi({
        ...ENVIRONMENTS.dev,
        generation: () => 1,
        // Made anew for each request with the hand clock's present time.
        getSessionToken: async () => sessionToken(personId, session, clock.now()),
        fetch: network.fetch,
        schedule: clock.schedule,
      });
    },
  };
}
