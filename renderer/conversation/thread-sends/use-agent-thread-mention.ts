/*
 * Gathers what can be mentioned from an agent's thread, and how a message to it is delivered, into
 * one memoized record. The hooks supply the account's flags, the agents, the threads and the
 * computers; `useOwnThread` cuts the conversation down to the few fields that matter here. Until
 * the thread's provider is known there is no record at all. The two flags then decide how much of
 * the lists is filled.
 */
import { useMemo } from 'react';
import { GROUP_CHAT, PROPOSALS } from '../../../main/account/feature-flags.ts';
import type { AgentConversation } from '../../../main/agents/threads/agent-conversation.ts';
import { mentionChoices } from '../../composer/recipients/agent-choices.ts';
import { computerGroups } from '../../composer/recipients/candidates.ts';
import type { MentionSetup } from '../../composer/recipients/mention-setup.ts';
import { useApi } from '../../kit/api.tsx';
import { useAgentsStatus } from '../../kit/status/agents.ts';
import { useContextLayer } from '../../kit/status/context-layer.ts';
import { useExperiments } from '../../kit/status/experiments.ts';
import { useThreads } from '../../kit/threads/use-threads.ts';
import { useListedComputerSessions } from '../chains/computer-sessions.tsx';
import { agentThreadDeliveries } from './agent-thread-deliveries.ts';
import { choicesIn, type OwnThread, threadsAround, withOwnRow } from './agent-thread-offers.ts';

/**
 * One shared array, because a new `[]` on each render would count as a changed dependency and
 * rebuild both memos below.
 */
const NONE: readonly never[] = [];

/** The "@" of an agent's thread. It stays the same record while the conversation's turns go on. */
export function useAgentThreadMention(
  sessionId: string,
  conversation: AgentConversation | undefined,
): MentionSetup | undefined {
  const api = useApi();
  const experiments = useExperiments();
  const agents = useAgentsStatus();
  const layer = useContextLayer();
  const sessions = useListedComputerSessions();
  const { conversations = NONE, chats = NONE } = useThreads();
  const own = useOwnThread(sessionId, conversation);
  const workspaceId = conversation?.workspaceId;
  const carry = experiments.flags[PROPOSALS] === true;
  const threads = useMemo(
    () => (own && carry ? threadsAround(own, withOwnRow(conversations, own), chats) : NONE),
    [own, carry, conversations, chats],
  );

  return useMemo(() => {
    if (!own) return undefined;
    // Both flags are needed to reach others. With `carry` alone the thread itself can still be
    // offered; without `carry` the lists are all empty, though the deliveries are still there.
    const toOthers = carry && experiments.flags[GROUP_CHAT] === true;
    const rows = withOwnRow(conversations, own);
    return {
      here: { provider: own.provider, title: own.title, id: own.sessionId },
      threads: toOthers ? threads : threads.filter(({ current }) => current),
      choices: toOthers ? choicesIn(own, mentionChoices(experiments, agents, rows), agents) : NONE,
      computers: toOthers ? computerGroups(agents.devices, sessions, rows, agents.thisMacId) : NONE,
      ...agentThreadDeliveries({ api, parent: own.sessionId, workspaceId, layer, carry }),
    };
  }, [own, workspaceId, conversations, carry, threads, sessions, agents, experiments, layer, api]);
}

function useOwnThread(sessionId: string, conversation: AgentConversation | undefined): OwnThread | undefined {
  const { provider, title = '', deviceId = '', chatSessionId } = conversation ?? {};
  const pending = conversation?.pending ?? conversation?.starting;
  // Depends on the fields and not on the conversation, which may be a new object with every event
  // of a turn. Without this the record would be rebuilt each time. A missing provider makes the
  // result undefined.
  return useMemo(
    () => provider && { sessionId, provider, title, deviceId, chatSessionId, pending },
    [sessionId, provider, title, deviceId, chatSessionId, pending],
  );
}
