/** Mika's phone: another client of her account, from which work reaches her computer. */
import { createQuarroApi } from '../main/account/back-end/back-end-client.ts';
import { ENVIRONMENTS } from '../main/account/build-settings.ts';
import { standInAddress } from '../standins/services/addresses.ts';
import type { Services } from '../standins/services/services.ts';
import { sessionToken } from '../standins/services/sign-in/session-token.ts';

const MIKA = 'user_mika';

export function phoneOf(services: Services) {
  services.signIn.clients.push({ tokens: [], sessions: [{ id: 'phone', personId: MIKA }] });
  return createQuarroApi({
    ...ENVIRONMENTS.dev,
    generation: () => 1,
    getSessionToken: async () => sessionToken(MIKA, 'phone', Date.now()),
    fetch: (address, init) => fetch(standInAddress(String(address), services.origin), init),
  });
}
