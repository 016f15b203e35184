/*
 * Takes an attempt to sign in from its beginning to a session. An attempt starts either with an
 * address, and then goes through sending and entering a code, or with a visit to the provider's
 * page, whose result is picked up when the attempt is fetched with the nonce. Both ways meet in
 * `passFirstStep`. The attempt is held by its client, one at a time, and every answer is built
 * from its current state.
 */
import { randomUUID } from 'node:crypto';
import { Refusal } from '../server/router.ts';
import { formOf, type SignInApi } from './api.ts';
import { startVisit } from './browser-visit.ts';
import { type Client, startSession } from './clients.ts';
import { emailCode, useCode } from './emailed-code.ts';
import { emailAddressId, type Person, personWith, requireEmailAddress } from './people.ts';
import { type SignInAttempt, signInResource } from './sign-in-attempt.ts';

/** Signing in, with a code by e-mail or with Google or Apple in the browser. */
export function addSignIns({ records, route, begin }: SignInApi): void {
  begin('/v1/client/sign_ins', async ({ client, request, address }) => {
    const form = await formOf(request);
    const attempt: SignInAttempt = { id: `sign_in_${randomUUID()}` };
    // A visit leaves the person open until an account has been chosen, whereas an address must
    // belong to someone at once.
    if (form.has('strategy')) attempt.visit = startVisit(form, address.origin);
    else attempt.personId = whoAsksForCode(form.get('identifier') ?? '').id;
    // Comes after the checks, so a refused start leaves the earlier attempt in place. A successful
    // one replaces it, and the earlier id gives a 404 from then on.
    client.signIn = attempt;
    return answerOf(attempt);
  });

  route('GET', '/v1/client/sign_ins/{id}', ({ client, address, parameter }) => {
    const attempt = attemptOf(client, parameter('id'));
    const { visit } = attempt;
    // Compared with undefined because an empty choice, a cancelled visit, must get through as
    // well. Without the right nonce the attempt is told unchanged.
    if (visit?.chosen !== undefined && visit.nonce === address.searchParams.get('rotating_token_nonce')) {
      const person = personWith(visit.chosen, records.people);
      if (person) passFirstStep(client, attempt, person);
      visit.status = person ? 'verified' : visit.chosen ? 'transferable' : 'failed';
    }
    return answerOf(attempt);
  });

  route('POST', '/v1/client/sign_ins/{id}/prepare_first_factor', async ({ client, request, parameter }) => {
    const attempt = attemptOf(client, parameter('id'));
    const form = await formOf(request);
    // An attempt without a person, such as a visit still under way, is already refused inside
    // `personOf`.
    const isOwnAddress = form.get('email_address_id') === emailAddressId(personOf(attempt).id);
    if (!isOwnAddress || form.get('strategy') !== 'email_code') {
      throw new Refusal(422, 'form_param_value_invalid');
    }
    // Replaces any earlier code, which gives the person all tries back.
    attempt.code = emailCode();
    return answerOf(attempt);
  });

  route('POST', '/v1/client/sign_ins/{id}/attempt_first_factor', async ({ client, request, parameter }) => {
    const attempt = attemptOf(client, parameter('id'));
    // Throws on a wrong, used up or never sent code, so the next line is reached only with a right
    // one.
    useCode(attempt.code, (await formOf(request)).get('code'));
    passFirstStep(client, attempt, personOf(attempt));
    return answerOf(attempt);
  });

  function whoAsksForCode(email: string): Person {
    requireEmailAddress(email);
    const person = personWith(email, records.people);
    if (!person) throw new Refusal(422, 'form_identifier_not_found');
    return person;
  }

  function personOf(attempt: SignInAttempt): Person {
    const person = records.people.find(({ id }) => id === attempt.personId);
    if (!person) throw new Refusal(422, 'strategy_for_user_invalid');
    return person;
  }

  function answerOf(attempt: SignInAttempt) {
    const person = records.people.find(({ id }) => id === attempt.personId);
    return { response: signInResource(attempt, person) };
  }
}

/**
 * Someone who needs a second step gets no session here. For the others `??=` keeps the first
 * session, so fetching a verified attempt again doesn't start another.
 */
function passFirstStep(client: Client, attempt: SignInAttempt, person: Person): void {
  attempt.personId = person.id;
  if (person.twoStep) attempt.needsSecondStep = true;
  else attempt.sessionId ??= startSession(client, person.id);
}

/**
 * A client without an attempt fails the same comparison, so it gets the 404 too.
 */
function attemptOf({ signIn }: Client, id: string): SignInAttempt {
  if (signIn?.id !== id) throw new Refusal(404, 'resource_not_found');
  return signIn;
}
