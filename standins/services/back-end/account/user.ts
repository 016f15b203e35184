/** The back end's own user record, made when an account first signs in to the application. */
import { fullName } from '../../../../main/account/profile/provider-profile.ts';
import { Refusal } from '../../server/router.ts';
import type { Person } from '../../sign-in/people.ts';
import type { Asked, Routes } from '../call.ts';

/**
 * Lives in account.user, which is empty until the first POST. The id comes from the signed-in
 * person and createTime is stamped once; a PUT refreshes just the name and email.
 */
export interface User {
  id: string;
  displayName: string;
  email: string;
  createTime: string;
}

export const userRoutes = {
  'GET /users': userOf,
  'POST /users': ({ account, person, stamp }) => {
    // A second POST is refused, so it can't replace the record and its createTime.
    if (account.user) throw new Refusal(409, 'user_exists');
    account.user = { id: person.id, ...profileOf(person), createTime: stamp() };
    return account.user;
  },
  'PUT /users': (call) => {
    // userOf runs first and refuses with 404 when there is no record; profileOf is spread last so
    // that its values win.
    call.account.user = { ...userOf(call), ...profileOf(call.person) };
    return call.account.user;
  },
} satisfies Partial<Routes>;

function userOf({ account }: Asked): User {
  if (!account.user) throw new Refusal(404, 'user_not_found');
  return account.user;
}

function profileOf({ firstName, lastName, email }: Person) {
  return { displayName: fullName(firstName, lastName), email };
}
