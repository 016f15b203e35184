/** Asks whether running work may be stopped, so that the application can end or restart with an update. */
import { t } from '../../../catalogs/app-language.ts';
import type { Ask } from './question.ts';
import type { QuitGuardDeps } from './quit-guard.ts';

export interface StopQuestionDeps {
  platform: string;
  ask: Ask;
  /** A quit then installs what has been downloaded. */
  updateReady: () => boolean;
  cancelRestart: () => void;
}

export function createStopQuestion(deps: StopQuestionDeps): QuitGuardDeps['confirmStop'] {
  const { platform, ask, updateReady, cancelRestart } = deps;
  const windows = platform === 'win32';

  return async (reasons, intent) => {
    const updates = windows && (intent === 'update' || updateReady());
    const agreed = await ask(updates ? updateQuestion(reasons) : quitQuestion(reasons));
    if (windows && !agreed) cancelRestart();
    return agreed;
  };
}

const quitQuestion = (reasons: string[]) => ({
  message: t('dialogs.still-working'),
  detail: reasons.join('\n'),
  stay: t('dialogs.keep-running'),
  proceed: t('dialogs.stop-quit'),
});

const updateQuestion = (reasons: string[]) => ({
  message: t('updates.confirm-title'),
  detail: `${reasons.join('\n')}\n\n${t('updates.confirm-detail')}`,
  stay: t('updates.cancel'),
  proceed: t('updates.stop-restart'),
});
