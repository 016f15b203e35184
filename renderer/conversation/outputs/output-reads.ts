/** What the core knows of the files that an agent made: where they are, and how to show them. */
import { inBatches } from '../../../main/base/values/batches.ts';
import { MAX_BATCH } from '../../../main/bridge/limits.ts';
import type { AgentOutput } from '../../../main/conversation/files/agent-output.ts';
import type { OutputInfos, PreparedOutput } from '../../../main/files/output-info.ts';
import { useApi } from '../../kit/api.tsx';
import { betweenSteps } from '../../kit/data/library-changes.ts';
import { type Answer, useAnswer } from '../../kit/data/use-answer.ts';
import { useAsync } from '../../kit/data/use-cached.ts';

/**
 * One shared object, so that a caller gets the same empty map at every render until the read has
 * an answer.
 */
const NO_INFO: OutputInfos = {};

export function useOutputInfo(sessionId: string, outputs: readonly AgentOutput[]): OutputInfos {
  const { agents } = useApi();
  async function read(): Promise<OutputInfos> {
    const ids = outputs.map(({ id }) => id);
    const infos = {};
    // The batches are asked for one after another and merged into one map; if one fails, the whole
    // read fails.
    for (const batch of inBatches(ids, MAX_BATCH))
      Object.assign(infos, await agents.outputs.info(sessionId, batch));
    return infos;
  }
  // An output's state is part of the key, so a file that goes from pending to stored is read
  // afresh. Session s1 with a pending and b without a state gives "output-info:s1:a:pending,b:".
  const key = `output-info:${sessionId}:${outputs.map(({ id, state = '' }) => `${id}:${state}`).join(',')}`;
  return useAsync(read, key, ['events'], betweenSteps(sessionId)).data ?? NO_INFO;
}

export function usePrepared(sessionId: string, { id, sha256, state }: AgentOutput): Answer<PreparedOutput> {
  const { agents } = useApi();
  // A new hash or state makes a new key, so an answer for earlier content isn't taken for the
  // present one.
  return useAnswer(() => agents.outputs.prepare(sessionId, id), [sessionId, id, sha256, state].join(':'));
}
