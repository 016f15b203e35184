import { t } from '../../../catalogs/app-language.ts';
import type { AuthState } from '../../account/sign-in/auth-state.ts';
import type { Ask } from '../life/question.ts';

export interface SwitchQuestionDeps {
  ask: Ask;
  getState: () => AuthState;
}

/** Asks whether to leave this account for the one that a link belongs to. */
export function createSwitchQuestion({ ask, getState }: SwitchQuestionDeps): () => Promise<boolean> {
  return () => {
    const state = getState();
    const email = state.status === 'signed_in' ? state.account?.email : undefined;
    const detail = t('dialogs.other-account-link-detail');
    return ask({
      type: 'info',
      message: t('dialogs.other-account-link'),
      detail: email ? `${t('dialogs.other-account-link-on', { email })}\n\n${detail}` : detail,
      stay: t('dialogs.other-account-link-stay'),
      proceed: t('dialogs.other-account-link-switch'),
    });
  };
}
