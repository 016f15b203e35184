/*
 * Serves the HTML pages that the system browser opens during a sign-in: a form that offers
 * accounts, and two plain texts. Opening a visit's page only renders it. Submitting the form
 * writes the chosen address onto the visit, which lives in a client's sign-in attempt, and
 * redirects to the address where the application listens. What the choice means is decided later,
 * when the application fetches the attempt and brings the nonce.
 */
import { fullName } from '../../../main/account/profile/provider-profile.ts';
import { escaped } from '../../markup.ts';
import { page } from '../server/browser-page.ts';
import { formOf, type SignInApi } from './api.ts';
import { type BrowserVisit, PROVIDERS, wayBack } from './browser-visit.ts';
import type { Identity } from './people.ts';

/** What a browser shows during a sign-in: above all, the Google or Apple accounts to go on with. */
export function addBrowserPages({ records, router }: SignInApi): void {
  router.route('GET', '/continue/{id}', (_request, parameter) => {
    const visit = openVisit(parameter('id'));
    if (!visit) return finishedPage();
    const choices = [
      ...records.people.map((person) => choice(person, person.email, person.picture?.id)),
      ...records.newcomers.map((newcomer) => choice(newcomer, 'New to Noriva')),
    ];
    return accountPage(PROVIDERS.get(visit.provider) ?? visit.provider, choices);
  });

  router.route('POST', '/continue/{id}', async (request, parameter) => {
    const visit = openVisit(parameter('id'));
    if (!visit) return finishedPage();
    // An empty string is a choice too, namely Cancel. Only undefined means that the visit is still
    // open.
    visit.chosen = (await formOf(request)).get('account') ?? '';
    // Status 303 makes the browser follow with a GET, so the form isn't posted on to the listener.
    return new Response(null, { status: 303, headers: { location: wayBack(visit) } });
  });

  router.route('GET', '/terms', () => page('Terms of use', '<p>What you agree to by using Noriva.</p>'));
  router.route('GET', '/privacy', () => page('Privacy', '<p>What Noriva does with your data.</p>'));

  function openVisit(id: string): BrowserVisit | undefined {
    const visits = records.clients.map(({ signIn }) => signIn?.visit);
    // Any choice closes the visit, so that a second submit gets the 410 page. A newer attempt of
    // the same client closes it as well, because only the client's current attempt is searched.
    return visits.find((visit) => visit?.id === id && visit.chosen === undefined);
  }
}

function finishedPage(): Response {
  return page('This sign-in is over', '<p>Start again from Noriva.</p>', 410);
}

function accountPage(provider: string, choices: string[]): Response {
  return page(
    `Sign in with ${provider}`,
    `<p>Choose an account to continue to Noriva.</p>
<form method="post">
${choices.join('\n')}
<button class="quiet" name="account" value="">Cancel</button>
</form>`,
  );
}

function choice(identity: Identity, note: string, pictureId?: string): string {
  const name = escaped(fullName(identity.firstName, identity.lastName));
  // The address is relative to /continue/{id}, so it resolves to /pictures/{id} on the same
  // origin.
  const face = pictureId
    ? `<img src="../pictures/${pictureId}" alt="">`
    : `<span class="face" aria-hidden="true">${name.charAt(0)}</span>`;
  return `<button class="account" name="account" value="${escaped(identity.email)}" aria-label="Continue as ${name}">
${face}<span><strong>Continue as ${name}</strong><small>${escaped(note)}</small></span>
</button>`;
}
