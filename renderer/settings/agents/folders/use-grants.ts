/*
 * Picks a folder's grants out of the core's status and stops single ones. Stopped ids are kept
 * here, so a grant leaves its folder's list at the press, before the status tells of it. An id
 * leaves that set only when its stop failed, and then the grant is listed again if the status
 * still has it.
 */
import { useState } from 'react';
import type { StandingGrant } from '../../../../main/agents/daemon/core-status.ts';
import { useApi } from '../../../kit/api.tsx';
import { failureText } from '../../../kit/data/failure-text.ts';
import { useCoreStatus } from '../../../kit/status/agents.ts';
import { t } from '../../../kit/translator.ts';
import { sortGrants, type TitleOf } from './grant-words.ts';

export interface Grants {
  /** Those that hold in a folder. */
  of: (folder: string) => StandingGrant[];
  titleOf: TitleOf;
  stopped: ReadonlySet<string>;
  stop: (id: string) => Promise<void>;
}

export function useGrants(onProblem: (problem: string | undefined) => void): Grants {
  const { agents } = useApi();
  const core = useCoreStatus();
  const [stopped, setStopped] = useState<ReadonlySet<string>>(new Set());

  async function stop(id: string) {
    onProblem(undefined);
    // Marked before the call is answered. A new set is needed because React compares by identity,
    // and the setter's form lets two quick presses both count.
    setStopped((before) => new Set([...before, id]));
    // Takes back this id alone: from a and b, a failed b leaves a marked.
    const failed = (problem: string) => {
      setStopped((before) => new Set([...before].filter((each) => each !== id)));
      onProblem(problem);
    };
    try {
      // While the agents' program doesn't run nothing is stopped, and the permission would still hold.
      if (!(await agents.revokeGrant(id))) failed(t('agents.grants.stop-failed'));
    } catch (error) {
      failed(failureText(error, t('agents.grants.stop-failed')));
    }
  }

  return {
    of: (folder) =>
      sortGrants((core?.grants ?? []).filter((grant) => grant.folder === folder && !stopped.has(grant.id))),
    // An empty title becomes undefined too, so the words fall back to the line without a title.
    titleOf: (id) => core?.conversations.find(({ sessionId }) => sessionId === id)?.title || undefined,
    stopped,
    stop,
  };
}
