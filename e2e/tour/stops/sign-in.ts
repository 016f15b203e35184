import { MIKA } from '../../person.ts';
import type { Stop, Visit } from '../stop.ts';

async function continueWith(email: string, { window, t }: Visit): Promise<void> {
  await window.getByLabel(t('sign-in.email')).fill(email);
  await window.getByRole('button', { name: t('sign-in.continue'), exact: true }).click();
}

const cancel = ({ window }: Visit) => window.evaluate(() => globalThis.window.noriva.auth.cancelSignIn());

export const SIGN_IN: Stop[] = [
  {
    name: 'sign-in',
    signedOut: true,
    async reach({ window, t }) {
      await window.getByLabel(t('sign-in.email')).waitFor();
      return window;
    },
  },
  {
    name: 'sign-in-code',
    signedOut: true,
    async reach(visit) {
      await continueWith(MIKA, visit);
      await visit.window.getByRole('heading', { name: visit.t('sign-in.check-email') }).waitFor();
      return visit.window;
    },
    leave: cancel,
  },
  {
    name: 'sign-in-new-account',
    signedOut: true,
    async reach(visit) {
      await continueWith('noor@haddad.example', visit);
      await visit.window.getByRole('heading', { name: visit.t('sign-in.complete-account') }).waitFor();
      return visit.window;
    },
    leave: cancel,
  },
];
