import {
  claim,
  hold,
  isHeld,
  isSending,
  letGo,
  othersSettled,
  release,
} from '../../composer/draft/send-holds.ts';
import { dropAttempt } from '../../composer/sending/send-attempts.ts';
import { onLeaving } from '../../kit/page/last-word.ts';
import { forgetLost, rememberLost } from './lost-withdrawals.ts';
import { fitsBack, putBack, showsWords } from './put-back.ts';
import type { WithdrawnDraft } from './withdrawn-draft.ts';

export type Withdrawal = 'kept' | 'does-not-fit' | 'withdrawn';

/**
 * Takes a queued message back into a draft, which is locked meanwhile so that what fitted still fits. `take` removes
 * it from its queue, and answers false where it had started. A `submitted` message is one that this very composer
 * may still be delivering.
 */
export async function withdrawInto(
  key: string,
  taskId: string,
  withdrawn: WithdrawnDraft,
  take: () => Promise<boolean>,
  submitted = false,
): Promise<Withdrawal> {
  // With nothing to wait for it goes on at once: the draft is locked before anything else can happen to it.
  const settled = !submitted || othersSettled(key);
  if (settled !== true && !(await settled)) return 'kept';
  if (isHeld(key) || (!submitted && isSending(key))) return 'kept';
  const stillShown = submitted && showsWords(key, withdrawn);
  if (!fitsBack(key, withdrawn)) return 'does-not-fit';
  const isSameAccount = claim(taskId);
  if (!isSameAccount) return 'kept';

  hold(key);
  let taken = false;
  let isBack = false;
  const bringBack = () => {
    if (isBack || !isSameAccount()) return;
    isBack = true;
    release(key);
    if (submitted) dropAttempt(key);
    putBack(key, withdrawn, !stillShown);
  };
  // A page that goes now hears no answer, and by then the words may be out of their queue.
  const stay = onLeaving(bringBack);
  try {
    taken = await take();
    forgetLost(taskId);
  } catch (failure) {
    if (!isBack && isSameAccount()) rememberLost(key, taskId, withdrawn);
    throw failure;
  } finally {
    stay();
    if (isSameAccount()) {
      if (!taken) letGo(taskId);
      release(key);
    }
  }
  if (!taken || !isSameAccount()) return 'kept';

  bringBack();
  return 'withdrawn';
}
