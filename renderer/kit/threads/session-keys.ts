/** How a session on one of the user's computers is told from others, and what it is called. */
import type { ComputerSession, OpenedSession } from '../../../main/agents/computer/computer-session.ts';
import { present } from '../../../main/base/values/stored-values.ts';
import { firstCodePoints } from '../../../main/base/values/text.ts';
import { providerName } from '../../../main/conversation/threads/agent-providers.ts';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import { fullName } from './agent-names.ts';

type SessionIdentity = Record<'deviceId' | 'provider' | 'threadId', string>;
type TitledSession = Pick<ComputerSession, 'provider' | 'title'>;

export function sessionKey({ deviceId, provider, threadId }: SessionIdentity): string {
  return `${deviceId}:${provider}:${threadId}`;
}

/** The id of a computer's own thread in a list of threads. */
export function computerRowId(session: SessionIdentity): string {
  return `computer:${sessionKey(session)}`;
}

export function sessionTitle({ provider, title }: TitledSession): string {
  return title.trim() || providerName(provider);
}

export function sessionName({ provider, title }: TitledSession): string {
  return fullName(provider, title.trim());
}

type Continuing = Pick<AgentConversationRow, 'provider' | 'deviceId' | 'providerThreadId'>;

/** The session that a conversation goes on with. Tovra runs on none of the user's computers. */
export function continuedSession({
  provider,
  deviceId = '',
  providerThreadId: threadId,
}: Continuing): SessionIdentity | undefined {
  return provider !== 'tovra' && threadId ? { deviceId, provider, threadId } : undefined;
}

/** The sessions that were never opened here: the others are listed as their conversations. */
export function notContinued<Session extends SessionIdentity>(
  sessions: readonly Session[],
  conversations: readonly Continuing[],
): Session[] {
  if (sessions.length === 0) return [];
  const continued = new Set<string>();
  for (const conversation of conversations) {
    const session = continuedSession(conversation);
    if (session) continued.add(sessionKey(session));
  }
  return sessions.filter((session) => !continued.has(sessionKey(session)));
}

/** As much as the core keeps of a title. An agent's own can be of any length, and the bridge refuses a long one. */
const KEPT_TITLE = 100;

/** What the core needs to open a session as a conversation. */
export function openableSession(session: ComputerSession): OpenedSession {
  const { deviceId, provider, threadId, workspaceId, startedAt, parentThreadId } = session;
  const title = firstCodePoints(session.title, KEPT_TITLE);
  return present({ deviceId, provider, threadId, title, workspaceId, startedAt, parentThreadId });
}
