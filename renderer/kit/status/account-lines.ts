import type { AuthState } from '../../../main/account/sign-in/auth-state.ts';
import { dotted } from '../../../main/base/values/text.ts';
import { t } from '../translator.ts';

export interface AccountLines {
  name: string;
  /** Where the name isn't the address itself. */
  email?: string;
  /** Under the name: the address, and the back end where it isn't the real one. */
  detail?: string;
  avatar?: string;
}

const ENVIRONMENT_LABEL = { prod: undefined, staging: t('ui.env.staging'), dev: t('ui.env.dev') };

export function accountLines(auth: AuthState | undefined): AccountLines {
  const { name, email, avatar } = (auth?.status === 'signed_in' && auth.account) || {};
  const address = name && email;
  const detail = dotted(address, auth && ENVIRONMENT_LABEL[auth.environment]);
  return {
    name: name ?? email ?? t('account.fallback-name'),
    email: address,
    detail: detail || undefined,
    avatar,
  };
}
