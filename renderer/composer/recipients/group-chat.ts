/** Whether a message may go to several threads. */
import { useCallback } from 'react';
import { GROUP_CHAT } from '../../../main/account/feature-flags.ts';
import { useExperimentsAnswer, useLatestExperiments } from '../../kit/status/experiments.ts';

export function useGroupChatOn(): boolean {
  return useGroupChatAnswer() ?? false;
}

/** Whether messages can go to several threads; absent until it is known. */
export function useGroupChatAnswer(): boolean | undefined {
  const answer = useExperimentsAnswer();
  return answer && answer.flags[GROUP_CHAT] === true;
}

/** Asks the same for something that happens later than it is drawn. */
export function useGroupChatNow(): () => boolean | undefined {
  const latest = useLatestExperiments();
  return useCallback(() => {
    const answer = latest();
    return answer && answer.flags[GROUP_CHAT] === true;
  }, [latest]);
}
