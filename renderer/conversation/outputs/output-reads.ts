/** What the core knows of the files that an agent made: where they are, and how to show them. */
import type { AgentOutput } from '../../../main/conversation/files/agent-output.ts';
import type { OutputInfos, PreparedOutput } from '../../../main/files/output-info.ts';
import { useApi } from '../../kit/api.tsx';
import { ofSession } from '../../kit/data/library-changes.ts';
import { type Answer, useAnswer } from '../../kit/data/use-answer.ts';
import { useAsync } from '../../kit/data/use-cached.ts';

/** The most that the core is asked about at once. */
const INFO_IDS = 200;
const NO_INFO: OutputInfos = {};

export function useOutputInfo(sessionId: string, outputs: readonly AgentOutput[]): OutputInfos {
  const { agents } = useApi();
  async function read(): Promise<OutputInfos> {
    const ids = outputs.map(({ id }) => id);
    const infos = {};
    for (let first = 0; first < ids.length; first += INFO_IDS)
      Object.assign(infos, await agents.outputs.info(sessionId, ids.slice(first, first + INFO_IDS)));
    return infos;
  }
  const key = `output-info:${sessionId}:${outputs.map(({ id, state = '' }) => `${id}:${state}`).join(',')}`;
  return useAsync(read, key, ['events'], ofSession(sessionId)).data ?? NO_INFO;
}

export function usePrepared(sessionId: string, { id, sha256, state }: AgentOutput): Answer<PreparedOutput> {
  const { agents } = useApi();
  return useAnswer(() => agents.outputs.prepare(sessionId, id), [sessionId, id, sha256, state].join(':'));
}
