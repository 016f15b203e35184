/*
 * Registers the endpoints through which a client makes an account: one opens a sign-up, one fills
 * in its fields, and two email a code and check it. The sign-up is kept on the client, and the
 * later calls must name its id. Each handler ends in answerOf, which adds the person and starts a
 * session as soon as isReady accepts the sign-up, so whichever call supplies the last missing
 * piece completes it.
 */
import { randomUUID } from 'node:crypto';
import { Refusal } from '../server/router.ts';
import { formOf, type SignInApi } from './api.ts';
import { type Client, startSession } from './clients.ts';
import { emailCode, useCode } from './emailed-code.ts';
import { type Identity, personWith, requireEmailAddress } from './people.ts';
import { isReady, type SignUp, signUpResource, tell } from './sign-up.ts';

/** Making an account, for an address or for who came back from the browser without one. */
export function addSignUps({ records, route, begin }: SignInApi): void {
  begin('/v1/client/sign_ups', async ({ client, request }) => {
    const form = await formOf(request);
    // A transfer that finds no newcomer throws here, so it never falls back to the address in the
    // form.
    const newcomer = form.get('transfer') === 'true' ? newcomerOf(client) : undefined;
    const identity = newcomer ?? { firstName: '', lastName: '', email: form.get('email_address') ?? '' };
    requireEmailAddress(identity.email);
    // Refused before anything is assigned, so a taken address leaves the client's earlier sign-up
    // in place.
    if (personWith(identity.email, records.people)) throw new Refusal(422, 'form_identifier_exists');
    // A newcomer starts with the address verified and both names told. The identity is copied, so
    // the sign-up doesn't share its object with records.newcomers.
    const signUp: SignUp = {
      id: `sign_up_${randomUUID()}`,
      identity: { ...identity },
      emailVerified: newcomer !== undefined,
      asked: records.askedOfNewAccounts,
      told: newcomer ? ['first_name', 'last_name'] : [],
    };
    client.signUp = signUp;
    return answerOf(client, signUp);
  });

  route('PATCH', '/v1/client/sign_ups/{id}', async ({ client, request, parameter }) => {
    const signUp = signUpOf(client, parameter('id'));
    for (const [field, value] of await formOf(request)) tell(signUp, field, value);
    return answerOf(client, signUp);
  });

  route('POST', '/v1/client/sign_ups/{id}/prepare_verification', ({ client, parameter }) => {
    const signUp = signUpOf(client, parameter('id'));
    signUp.code = emailCode();
    return answerOf(client, signUp);
  });

  route('POST', '/v1/client/sign_ups/{id}/attempt_verification', async ({ client, request, parameter }) => {
    const signUp = signUpOf(client, parameter('id'));
    useCode(signUp.code, (await formOf(request)).get('code'));
    signUp.emailVerified = true;
    return answerOf(client, signUp);
  });

  function newcomerOf({ signIn }: Client): Identity {
    const newcomer = personWith(signIn?.visit?.chosen ?? '', records.newcomers);
    if (signIn?.visit?.status !== 'transferable' || !newcomer) {
      throw new Refusal(422, 'external_account_not_found');
    }
    return newcomer;
  }

  function answerOf(client: Client, signUp: SignUp) {
    // The session id marks a sign-up that is done. Without that check, a later call on it would
    // add the same person again under a new id.
    if (isReady(signUp) && !signUp.sessionId) {
      const person = { id: `user_${randomUUID()}`, ...signUp.identity };
      records.people.push(person);
      // Whoever has an account is no longer a newcomer, also when the address was typed in and not
      // transferred.
      records.newcomers = records.newcomers.filter(({ email }) => email !== person.email);
      signUp.sessionId = startSession(client, person.id);
    }
    return { response: signUpResource(signUp) };
  }
}

function signUpOf({ signUp }: Client, id: string): SignUp {
  // A client without a sign-up fails this test too, as undefined equals no id. Opening a second
  // sign-up makes the id of the first unknown.
  if (signUp?.id !== id) throw new Refusal(404, 'resource_not_found');
  return signUp;
}
