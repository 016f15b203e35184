/**
 * Withdrawals that failed. One whose answer was lost may have taken the message out of its queue all the same, and then
 * its words are nowhere but here.
 */
import { isHeld, sameAccountCheck } from '../../composer/draft/send-holds.ts';
import { putBack } from './put-back.ts';
import type { WithdrawnDraft } from './withdrawn-draft.ts';

interface FailedWithdrawal {
  key: string;
  withdrawn: WithdrawnDraft;
  isSameAccount: () => boolean;
}

const failed = new Map<string, FailedWithdrawal>();

export function rememberLost(key: string, taskId: string, withdrawn: WithdrawnDraft) {
  failed.set(taskId, { key, withdrawn, isSameAccount: sameAccountCheck() });
}

export function forgetLost(taskId: string) {
  failed.delete(taskId);
}

/** For whenever the conversation was read anew: a message that is no longer in it comes back into its draft. */
export function bringBackLost(key: string, isThere: (taskId: string) => boolean) {
  for (const [taskId, { withdrawn, isSameAccount, ...lost }] of failed) {
    if (lost.key !== key || isHeld(key) || (isSameAccount() && isThere(taskId))) continue;
    failed.delete(taskId);
    if (isSameAccount()) putBack(key, withdrawn);
  }
}
