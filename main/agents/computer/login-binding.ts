/** Tells the back end, once for each sign-in, that this login is the one of this computer's agents. */
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import { logFailure } from '../agents-error.ts';
import type { AgentsStatus } from './agents-status.ts';

export interface LoginBindingDeps {
  api: Pick<QuarroApi, 'bindDesktopLogin'>;
  signedIn: () => boolean;
  generation: () => number;
  deviceToken: () => Promise<string | undefined>;
}

export function createLoginBinding({ api, signedIn, generation, deviceToken }: LoginBindingDeps) {
  let boundLogin: string | undefined;

  return async function bindLogin({ state, thisMacId }: AgentsStatus): Promise<void> {
    const begun = generation();
    // Generation 3 on `mac-a` gives `3:mac-a`, so a new sign-in or another computer id counts as a
    // new login.
    const login = `${begun}:${thisMacId}`;
    if (state !== 'ready' || !thisMacId || !signedIn() || login === boundLogin) return;
    // Marked before the first await, so a status that arrives meanwhile doesn't bind a second
    // time.
    boundLogin = login;
    try {
      const token = await deviceToken();
      // The sign-in may have changed while the token was read, and the binding must not go out
      // under the next one.
      if (token && generation() === begun) await api.bindDesktopLogin(thisMacId, token);
    } catch (failure) {
      // Cleared so that a later status can try again, unless a newer login has put its own mark
      // here.
      if (boundLogin === login) boundLogin = undefined;
      logFailure('bind this login', failure);
    }
  };
}
