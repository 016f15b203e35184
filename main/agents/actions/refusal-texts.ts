/** Why an agent's computer didn't do what was asked, by the back end's code. "Your computer" takes its name later. */
import { t } from '../../../catalogs/app-language.ts';
import { isUnanswered, refusalCode } from '../../account/back-end/quarro-api-error.ts';

/** Where the words for each request's own refusals stand. Some refusals are the same for all of them. */
const REFUSED = 'agent.refused';
const UNDO_REFUSED = 'agent.refused.undo';
const REVIEW_REFUSED = 'agent.refused.review';
const TOOLS_REFUSED = 'agent.refused.tools';

export function undoFailure(error: unknown): string {
  return failureOf(UNDO_REFUSED, error, t('agent.refused.undo.failed'));
}

export function reviewFailure(error: unknown, fallback: string): string {
  return failureOf(REVIEW_REFUSED, error, fallback);
}

export function toolsFailure(error: unknown, fallback: string): string {
  return failureOf(TOOLS_REFUSED, error, fallback);
}

function failureOf(refused: string, error: unknown, fallback: string): string {
  const code = isUnanswered(error) ? 'unanswered' : refusalCode(error);
  const defaultValue = t(`${REFUSED}.${code}`, { defaultValue: fallback });
  return t(`${refused}.${code}`, { defaultValue });
}
