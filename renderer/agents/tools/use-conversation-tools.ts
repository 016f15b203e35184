/*
 * Reads the tools of a conversation through the cache, and reads them again when another turn has
 * ended. While `on` is false it gives an empty list without asking the agent's side.
 */
import { useEffect, useRef } from 'react';
import type { ConversationTools } from '../../../main/agents/messages/agent-tools.ts';
import { useApi } from '../../kit/api.tsx';
import type { CachedRead } from '../../kit/data/cached-read.ts';
import { useCached } from '../../kit/data/use-cached.ts';

const NO_TOOLS: ConversationTools = { mcp: [], skills: [], skillsToggleable: false };

/** `ended` names the newest turn once it has ended: an agent declares its commands as it works. */
export function useConversationTools(
  sessionId: string,
  on: boolean,
  ended?: string,
): CachedRead<ConversationTools> {
  const { agents } = useApi();
  const read = useCached(
    async () => (on ? agents.listTools(sessionId) : NO_TOOLS),
    `${on ? 'tools' : 'tools-off'}:${sessionId}`,
    { keep: on },
  );

  const { reload } = read;
  const last = useRef({ sessionId, on, ended });
  useEffect(() => {
    const before = last.current;
    last.current = { sessionId, on, ended };
    // A change of conversation or of `on` already changes the key. Only a new `ended` under the
    // same key needs a reload, and the first run finds nothing changed.
    const isSameRead = on && before.on && before.sessionId === sessionId;
    if (isSameRead && ended !== undefined && ended !== before.ended) reload();
  }, [sessionId, on, ended, reload]);

  return read;
}
