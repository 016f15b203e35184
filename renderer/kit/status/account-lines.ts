import type { AuthState } from '../../../main/account/sign-in/auth-state.ts';
import { t } from '../translator.ts';

export interface AccountLines {
  name: string;
  /** Where the name isn't the address itself. */
  email?: string;
  avatar?: string;
}

export function accountLines(auth: AuthState | undefined): AccountLines {
  const { name, email, avatar } = (auth?.status === 'signed_in' && auth.account) || {};
  return { name: name ?? email ?? t('account.fallback-name'), email: name && email, avatar };
}
