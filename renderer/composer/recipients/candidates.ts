/** The threads and sessions that a screen offers to "@". */
import type { AgentsComputer } from '../../../main/agents/computer/agents-status.ts';
import type { ComputerSession } from '../../../main/agents/computer/computer-session.ts';
import { instantOf } from '../../../main/base/values/instants.ts';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { LibraryChat } from '../../../main/library/records/library-chat.ts';
import { notContinued } from '../../kit/threads/session-keys.ts';
import { t } from '../../kit/translator.ts';
import type { ComputerGroup, MentionThread } from './mention-setup.ts';

export function mentionThreads(
  rows: readonly AgentConversationRow[],
  related: (row: AgentConversationRow) => boolean,
): MentionThread[] {
  return rows
    .filter(({ pending }) => !pending)
    .map((row) => ({
      sessionId: row.sessionId,
      provider: row.provider,
      title: row.title,
      status: statusOf(row),
      related: related(row),
      at: instantOf(row.updatedAt) ?? 0,
    }));
}

function statusOf({ needsYou, running }: AgentConversationRow): MentionThread['status'] {
  if (needsYou > 0) return 'needs';
  return running ? 'working' : 'idle';
}

export function norivaThreads(
  chats: readonly LibraryChat[],
  except?: string,
  parent?: string,
): MentionThread[] {
  return chats
    .filter(({ id }) => id !== except)
    .map((chat) => ({
      sessionId: chat.id,
      provider: 'noriva',
      title: offeredTitle(chat),
      status: 'idle',
      related: chat.id === parent,
      at: instantOf(chat.updatedAt) ?? 0,
    }));
}

export function offeredTitle({ main, title }: LibraryChat): string {
  return main ? t('sidebar.main-chat') : title;
}

/** The composer's own thread, then those that belong to it, then the newest. */
export function ownFirst(...lists: (readonly MentionThread[])[]): MentionThread[] {
  const rank = ({ current, related }: MentionThread) => (current ? 2 : 0) + (related ? 1 : 0);
  return lists.flat().sort((one, other) => rank(other) - rank(one) || other.at - one.at);
}

/** A session that a conversation continues is offered as that conversation. */
export function computerGroups(
  devices: readonly Pick<AgentsComputer, 'deviceId' | 'name' | 'online'>[],
  sessions: readonly ComputerSession[],
  conversations: readonly AgentConversationRow[],
  thisComputer?: string,
): ComputerGroup[] {
  const newestFirst = notContinued(sessions, conversations).toSorted(
    (one, other) => other.lastActive - one.lastActive,
  );
  return devices.map(({ deviceId, name, online: reported }) => {
    const online = reported || deviceId === thisComputer;
    const own = online ? newestFirst.filter((session) => session.deviceId === deviceId) : [];
    return { deviceId, name, online, sessions: own };
  });
}
