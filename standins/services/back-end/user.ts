import { userCreation, users } from '../../../main/account/back-end/users.ts';
import { fullName } from '../../../main/account/provider-profile.ts';
import { Refusal } from '../router.ts';
import type { Person } from '../sign-in/people.ts';
import type { Serve } from './back-end.ts';

/** The back end's own user record, made when an account first signs in to the application. */
export function serveUser(serve: Serve): void {
  serve(userCreation.getUser, ({ account }) => {
    if (!account.user) throw new Refusal(404, 'user_not_found');
    return account.user;
  });

  serve(userCreation.createUser, ({ account, person }) => {
    if (account.user) throw new Refusal(409, 'user_exists');
    account.user = { id: person.id, ...profileOf(person), createTime: new Date().toISOString() };
    return account.user;
  });

  serve(users.syncUserProfile, ({ account, person }) => {
    if (!account.user) throw new Refusal(404, 'user_not_found');
    account.user = { ...account.user, ...profileOf(person) };
    return account.user;
  });
}

function profileOf({ firstName, lastName, email }: Person) {
  return { displayName: fullName(firstName, lastName), email };
}
