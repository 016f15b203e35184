/** What a pull of an agent's log brought that the user should hear of. The first pull of one is all history. */
import type { SessionEvent } from '../../conversation/events/session-event.ts';
import type { SessionRecord } from '../../conversation/events/session-record.ts';
import { endedTurns, requestChanges } from '../../conversation/events/turn-news.ts';
import { agentOf } from '../../conversation/threads/agent-info.ts';
import { isTovraConversation, tovraEndedTurns } from '../../conversation/threads/tovra.ts';
import { isCurrent, type LibraryScope, orNothing, ownerId } from '../mirror/scope.ts';

export interface LogNews {
  wasHeld: boolean;
  /** The log before the pull, and what the pull stored. */
  held: readonly SessionEvent[];
  events: readonly SessionEvent[];
}

export async function tellNews(scope: LibraryScope, session: SessionRecord, news: LogNews): Promise<void> {
  const { wasHeld, held, events } = news;
  const { deps } = scope;
  const sessionId = session.id;
  if (wasHeld && isTovraConversation(session)) {
    const turns = tovraEndedTurns(held, events, deps.now());
    if (turns.length > 0) deps.onTurnEnd({ sessionId, provider: 'tovra', turns });
  }
  const agent = agentOf(session);
  if (!agent) return;
  const { provider, deviceId } = agent;

  const turns = wasHeld ? endedTurns(held, events, deps.now()) : [];
  if (turns.length > 0) deps.onTurnEnd({ sessionId, provider, turns });

  const { settled, ...changes } = requestChanges(held, events);
  const raised = wasHeld ? changes.raised : [];
  if (raised.length > 0 || settled.length > 0) deps.onRequests({ sessionId, provider, raised, settled });

  const completed = turns.filter(({ status }) => status === 'completed');
  const owner = completed.length > 0 ? await orNothing(ownerId(scope)) : undefined;
  if (owner === undefined || !isCurrent(scope)) return;
  for (const { taskId } of completed) deps.onAgentCompleted({ owner, sessionId, provider, taskId, deviceId });
}
