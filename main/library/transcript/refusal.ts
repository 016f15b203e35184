/** Why the product AI would not take a turn, from the error that the back end stored in the chat. */
import { t } from '../../../catalogs/app-language.ts';
import { instantOf } from '../../base/values/instants.ts';
import { parsedRecord } from '../../base/values/stored-values.ts';
import type { SessionEvent } from '../../conversation/events/session-event.ts';
import type { TranscriptTurn } from './transcript-turn.ts';

/**
 * Undefined means that the event is no refusal, and `transcriptSteps` then builds its usual row.
 * Any other result replaces that row's text and cards.
 */
export function refusalFromStored({ errorCode, errorMessage }: SessionEvent): TranscriptTurn['refusal'] {
  switch (errorCode) {
    case 'cloud_access_blocked':
      return { text: t('errors.account-restricted') };
    case 'ai_allowance_unavailable':
      return { text: t('errors.allowance-unknown') };
    case 'upgrade_required':
      return { text: t('errors.upgrade') };
    case 'limit_exceeded': {
      const usedUpUntil = allowanceResetIn(errorMessage);
      // Carries either a reset time or words, never both; without a readable time the general
      // limit message stands in.
      return usedUpUntil === undefined ? { text: t('errors.limit') } : { usedUpUntil };
    }
    default:
      return undefined;
  }
}

/**
 * The reset time comes out of the error message itself, and counts only when the metric is
 * `ai_usage`.
 */
function allowanceResetIn(message: string | undefined): number | undefined {
  const { metric, resetsAt } = parsedRecord(message);
  return metric === 'ai_usage' ? instantOf(resetsAt) : undefined;
}
