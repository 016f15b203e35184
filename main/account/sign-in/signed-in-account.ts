import { jwtAccountId } from './session-jwt.ts';
import { WrongAccount } from './sign-in-errors.ts';
import type { AuthService } from './sign-in-service.ts';

/** The user id of the signed-in account, as far as it is known without a network. */
export function signedInAccount(auth: Pick<AuthService, 'getState' | 'owner'>) {
  return async (): Promise<string | undefined> =>
    auth.getState().status === 'signed_in' ? (await auth.owner())?.userId : undefined;
}

/** The same. Where the stored credential doesn't tell the id yet, a session token is asked for, which does. */
export function settledAccount(auth: Pick<AuthService, 'getState' | 'owner' | 'getSessionToken'>) {
  const accountId = signedInAccount(auth);
  return async (): Promise<string | undefined> => {
    const known = await accountId();
    if (known || auth.getState().status !== 'signed_in') return known;
    await auth.getSessionToken().catch(() => undefined);
    return accountId();
  };
}

/** Session tokens for work that was begun for one account, and must never act for another that came since. */
export function ownerToken(owner: string, auth: Pick<AuthService, 'getSessionToken'>) {
  return async (...wanted: Parameters<AuthService['getSessionToken']>): Promise<string> => {
    const token = await auth.getSessionToken(...wanted);
    if (jwtAccountId(token) !== owner) throw new WrongAccount();
    return token;
  };
}
