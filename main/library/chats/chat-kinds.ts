/** The back end calls every conversation a chat. These tell them apart. */
import type { SessionRecord } from '../../conversation/events/session-record.ts';
import { agentOf } from '../../conversation/threads/agent-info.ts';

export function isNorivaChat({ sessionType, state }: SessionRecord): boolean {
  return sessionType === 'chat' && (state?.sessionType ?? 'chat') === 'chat' && !state?.agent;
}

/** Whether a chat was made for runs of an automation or a to-do. */
export function isRunChat({ sessionType, state }: SessionRecord): boolean {
  return sessionType === 'chat' && state?.sessionType === 'scheduled_task' && !state.agent;
}

/** The standing chat of an automation. */
export function isAutomationChat(session: SessionRecord): boolean {
  return isRunChat(session) && session.state?.automationChat === true;
}

/** Whether the activity counts a session as a chat: it does so with Tovra's conversation, too. */
export function countsAsChat(session: SessionRecord): boolean {
  return session.sessionType === 'chat' && !agentOf(session);
}
