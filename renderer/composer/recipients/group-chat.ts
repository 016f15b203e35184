/** Whether a message may go to several threads. */
import { useCallback } from 'react';
import { GROUP_CHAT } from '../../../main/account/feature-flags.ts';
import { heardOf, useExperimentsAnswer, useLatestExperiments } from '../../kit/status/experiments.ts';

export function useGroupChatOn(): boolean {
  return useGroupChatAnswer() ?? false;
}

/** Whether messages can go to several threads; absent until it is known. */
export function useGroupChatAnswer(): boolean | undefined {
  return heardOf(useExperimentsAnswer(), GROUP_CHAT);
}

/** Asks the same for something that happens later than it is drawn. */
export function useGroupChatNow(): () => boolean | undefined {
  const latest = useLatestExperiments();
  return useCallback(() => heardOf(latest(), GROUP_CHAT), [latest]);
}
