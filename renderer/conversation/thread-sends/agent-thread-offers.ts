/** Whom "@" offers in an agent's thread. */
import type { AgentsView } from '../../../main/agents/computer/agents-status.ts';
import type { AgentConversation } from '../../../main/agents/threads/agent-conversation.ts';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { LibraryChat } from '../../../main/library/records/library-chat.ts';
import { newThreadChoices } from '../../composer/recipients/agent-choices.ts';
import { mentionThreads, norivaThreads, ownFirst } from '../../composer/recipients/candidates.ts';
import type { MentionChoice, MentionThread } from '../../composer/recipients/mention-setup.ts';
import { onThis } from '../../kit/formats/device-wording.ts';
import { t } from '../../kit/translator.ts';

/** What the offers need of the conversation, whose messages change all the time. */
export type OwnThread = Pick<
  AgentConversation,
  'sessionId' | 'provider' | 'title' | 'deviceId' | 'chatSessionId' | 'pending'
>;

/** A thread that was just started may not be listed yet. */
export function withOwnRow(
  rows: readonly AgentConversationRow[],
  own: OwnThread,
): readonly AgentConversationRow[] {
  if (rows.some(({ sessionId }) => sessionId === own.sessionId)) return rows;
  return [...rows, { ...own, running: false, needsYou: 0, stopUnconfirmed: false }];
}

export function threadsAround(
  { sessionId, chatSessionId }: OwnThread,
  rows: readonly AgentConversationRow[],
  chats: readonly LibraryChat[],
): MentionThread[] {
  const listed = rows.find((row) => row.sessionId === sessionId);
  const handingChat =
    chatSessionId ?? [listed?.parent, listed?.root].find((above) => chats.some(({ id }) => id === above));
  const agents = mentionThreads(rows, (row) => [row.sessionId, row.root, row.parent].includes(sessionId)).map(
    (thread) => (thread.sessionId === sessionId ? { ...thread, current: true } : thread),
  );
  return ownFirst(agents, norivaThreads(chats, undefined, handingChat));
}

/** A new agent works in this thread's folder, so it can only be started on the computer that has it. */
export function choicesIn(
  own: OwnThread,
  offered: readonly MentionChoice[],
  agents: AgentsView,
): readonly MentionChoice[] {
  const choices = newThreadChoices(offered, own);
  if (own.deviceId === agents.thisMacId) return choices;
  const named = agents.devices.find(({ deviceId }) => deviceId === own.deviceId)?.name;
  const unavailable = t('chat.mention-other-computer', {
    device: named ?? onThis(t('chat.mention-another-computer')),
  });
  return choices.map((choice) => (choice.provider === 'noriva' ? choice : { ...choice, unavailable }));
}
