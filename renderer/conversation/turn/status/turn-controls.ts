/** What a turn's status line can offer. What a control does is up to the screen that receives it. */
import { t } from '../../../kit/translator.ts';

export const CONTROL_LABEL = {
  cancel: t('agent.turn.cancel'),
  stop: t('agent.stop'),
  retry: t('agent.turn.retry'),
  choose_folder: t('agent.turn.choose-folder'),
  sign_in: t('agent.turn.sign-in'),
  remind: t('agent.limit.remind'),
  continue: t('agent.chain.continue'),
  try_now: t('agent.limit.try-now'),
};

export type TurnControl = keyof typeof CONTROL_LABEL;

/** The kind of button that each is. */
export const CONTROL_CLASS = {
  cancel: 'secondary',
  stop: 'secondary',
  remind: 'secondary',
  retry: 'link',
  choose_folder: 'link',
  sign_in: 'link',
  continue: 'primary',
  try_now: 'primary',
} as const satisfies Record<TurnControl, string>;
