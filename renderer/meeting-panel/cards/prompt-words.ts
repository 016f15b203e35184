/*
 * Turns a prompt and the current time into the card's title and detail line.
 */
import type { Translate } from '../../../catalogs/translator.ts';
import { codePoints, firstCodePoints } from '../../../main/base/values/text.ts';
import type { PanelPrompt } from '../../../main/live/panel/panel-messages.ts';

/**
 * Counted in code points, with the ellipsis included: a name of 25 becomes its first 23 and "…".
 */
const LONGEST_APP_NAME = 24;

export function promptWords({ app: name, mode, until }: PanelPrompt, t: Translate, now: number) {
  const app = codePoints(name) > LONGEST_APP_NAME ? `${firstCodePoints(name, LONGEST_APP_NAME - 1)}…` : name;
  // Rounds up and stops at 1, so the countdown doesn't reach zero. Without `until` the difference
  // is 0, which also gives 1.
  const seconds = Math.max(1, Math.ceil(((until ?? now) - now) / 1000));
  return {
    title: t(mode === 'ask' ? 'meeting-panel.prompt-call' : 'meeting-panel.prompt-meeting', { app }),
    detail:
      mode === 'countdown' ? t('meeting-panel.taking-notes-in', { seconds }) : t('meeting-panel.take-notes'),
  };
}
