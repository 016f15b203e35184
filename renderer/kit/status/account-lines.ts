import { personName } from '../../../catalogs/person-name.ts';
import type { AccountProfile, AuthState } from '../../../main/account/sign-in/auth-state.ts';
import { dotted } from '../../../main/base/values/text.ts';
import { language, t } from '../translator.ts';

export interface AccountLines {
  name: string;
  /** Where the name isn't the address itself. */
  email?: string;
  /** Under the name: the address, and the back end where it isn't the real one. */
  detail?: string;
  avatar?: string;
}

const ENVIRONMENT_LABEL = { prod: undefined, staging: t('ui.env.staging'), dev: t('ui.env.dev') };

/** Whoever is signed in, under the name that pages call them by. */
export function shownAccount(auth: AuthState | undefined): AccountProfile {
  const account = (auth?.status === 'signed_in' && auth.account) || {};
  return { ...account, name: personName(language, account.firstName, account.lastName) || account.name };
}

export function accountLines(auth: AuthState | undefined): AccountLines {
  const { name, email, avatar } = shownAccount(auth);
  const address = name && email;
  const detail = dotted(address, auth && ENVIRONMENT_LABEL[auth.environment]);
  return {
    name: name ?? email ?? t('account.fallback-name'),
    email: address,
    detail: detail || undefined,
    avatar,
  };
}
