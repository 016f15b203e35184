/** What the core knows of the files that an agent made: where they are, and how to show them. */
import { useEffect, useEffectEvent, useState } from 'react';
import type { AgentOutput } from '../../../main/conversation/files/agent-output.ts';
import type { OutputInfos, PreparedOutput } from '../../../main/files/output-info.ts';
import { useApi } from '../../kit/api.tsx';
import { failureText } from '../../kit/data/failure-text.ts';
import { ofSession } from '../../kit/data/library-changes.ts';
import { useAsync } from '../../kit/data/use-cached.ts';

export type Answer<Result> =
  { status: 'loading' } | { status: 'ready'; result: Result } | { status: 'failed'; message: string };

/** The most that the core is asked about at once. */
const INFO_IDS = 200;
const NO_INFO: OutputInfos = {};
const LOADING = { status: 'loading' } as const;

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

/** Asks once for each key, and keeps the answer no longer than its caller: pictures are large, and addresses expire. */
export function useAnswer<Result>(ask: () => Promise<Result>, key: string): Answer<Result> {
  const [held, setHeld] = useState<{ key: string; answer: Answer<Result> }>();
  const askNow = useEffectEvent(ask);
  useEffect(() => {
    let isWanted = true;
    const hold = (answer: Answer<Result>) => isWanted && setHeld({ key, answer });
    askNow().then(
      (result) => hold({ status: 'ready', result }),
      (error) => hold({ status: 'failed', message: failureText(error, "Couldn't open this file.") }),
    );
    return () => {
      isWanted = false;
    };
  }, [key]);
  return held?.key === key ? held.answer : LOADING;
}
