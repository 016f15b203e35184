/** Why a turn failed, in a sentence that says what to do about it, and whether it may be sent again. */
import { onAny, onThis } from '../../../kit/formats/device-wording.ts';
import { agentProductName } from '../../../kit/threads/agent-names.ts';
import { t } from '../../../kit/translator.ts';
import type { ShownTurn } from '../rules/shown-turn.ts';

type FailedWork = Pick<ShownTurn, 'provider' | 'status' | 'error'>;

/**
 * Whether a failed message can go again. After a run that was cut off, the user looks at what changed before asking
 * again.
 */
export function resendable({ status, error }: Pick<ShownTurn, 'status' | 'error'>): boolean {
  // A run with an unknown outcome is refused even when its error is marked retryable, since it may
  // already have changed something.
  if (status !== 'failed' || !error || error.code === 'outcome_unknown') return false;
  // A failed attachment may go again even when its error isn't marked retryable.
  return error.retryable || error.code === 'attachment_failed';
}

export function failureText(turn: FailedWork, name: string, elsewhere?: string): string {
  // `product` and `name` can differ for one turn: a sign-in failure speaks of Claude Code, a usage
  // limit of Claude.
  const product = turn.provider === 'noriva' ? name : agentProductName(turn.provider);
  switch (turn.error?.code) {
    case 'not_signed_in':
      return signedOutText(turn, product, elsewhere);
    case 'not_installed':
      return onAny(t('agent.turn.not-installed', { agent: product }));
    case 'outcome_unknown':
      return onAny(t('agent.turn.outcome-unknown'));
    case 'thread_not_found':
      return onAny(t('agent.turn.thread-not-found'));
    case 'not_delivered':
      return onAny(t('agent.turn.not-delivered'));
    case 'wait_expired':
      return onAny(t('agent.turn.expired'));
    case 'workspace_not_found':
      return onThis(t('agent.turn.workspace-not-found'));
    case 'usage_limit':
      return t('agent.turn.usage-limit', { agent: name });
    case 'send_failed':
      return t('agent.turn.send-failed');
    case 'not_started':
      return t('agent.turn.not-started', { agent: name });
    // The error's own message goes first; an empty one falls back to the plain sentence, because
    // `||` skips empty strings too.
    case 'context_incomplete':
      return turn.error.message || t('agent.turn.send-failed');
    case 'not_read':
      return t('agent.turn.not-read', { agent: name });
    // The error's message is left out here, so a raw code such as `ENOSPC` doesn't reach the user.
    case 'attachment_failed':
      return onAny(t('agent.away.no-file'));
    // Takes codes without a sentence of their own, and a turn without an error, which gets the
    // general wording.
    default:
      return onAny(turn.error?.message || t('agent.turn.failed'));
  }
}

function signedOutText(turn: FailedWork, agent: string, place?: string): string {
  // For this code, a failed turn that can't be resent reads as a login that ended during the work;
  // one that can be resent reads as not signed in yet. `place` is set only when the caller names
  // another computer.
  if (!resendable(turn))
    return place
      ? t('agent.turn.login-ended-there', { agent, place })
      : t('agent.turn.login-ended', { agent });
  return place
    ? t('agent.turn.not-signed-in-there', { agent, place })
    : onAny(t('agent.turn.not-signed-in', { agent }));
}
