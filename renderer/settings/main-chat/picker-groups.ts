/** All threads that can be the main chat, by who answers in them. */
import { instantOf } from '../../../main/base/values/instants.ts';
import { type ConversationAgent, isAcpProvider } from '../../../main/conversation/threads/agent-providers.ts';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { LibraryChat } from '../../../main/library/records/library-chat.ts';
import type { MarkedProvider } from '../../kit/marks/agent-mark.tsx';
import { agentProductName, providerNameOf } from '../../kit/threads/agent-names.ts';
import { isConnected } from '../../kit/threads/connected-agents.ts';
import { mayBeMainChat } from '../../kit/threads/main-chat.ts';
import { language, t } from '../../kit/translator.ts';
import { type Agents, availabilityOf, byName } from './agent-choices.ts';

export interface PickerThread {
  id: string;
  title: string;
  /** Milliseconds; 0 when it isn't known. */
  at: number;
  /** It is the main chat. */
  checked: boolean;
}

export interface PickerGroup {
  provider: MarkedProvider;
  name: string;
  /** The words for a new thread, where one can be begun. */
  fresh?: string;
  /**
   * Newest first; a search keeps this order.
   */
  threads: PickerThread[];
}

/**
 * Sorts chats and agent conversations into groups by who answers: Noriva first, then Claude and
 * Codex, then the added agents as byName orders them.
 */
export function pickerGroups(
  agents: Agents,
  mainId: string | undefined,
  chats: readonly LibraryChat[],
  conversations: readonly AgentConversationRow[],
): PickerGroup[] {
  // A missing time becomes 0, which puts the thread at the end of its group.
  const threadOf = (
    id: string,
    { title, updatedAt }: { title: string; updatedAt?: string },
  ): PickerThread => ({
    id,
    title,
    at: instantOf(updatedAt) ?? 0,
    checked: id === mainId,
  });
  const freshFor = (provider: MarkedProvider) =>
    t('main-chat.new-thread', { agent: providerNameOf(provider) });

  // An empty chat is left out unless it is the main chat, which has to be listed to show its
  // check.
  const own = chats
    .filter((chat) => (chat.hasMessages || chat.id === mainId) && mayBeMainChat(chat))
    .map((chat) => threadOf(chat.id, chat));
  // Gathered for any provider, but only those named in `providers` below are read from it.
  const ofAgents = new Map<string, PickerThread[]>();
  for (const row of conversations) {
    const { provider, sessionId, empty } = row;
    if ((empty && sessionId !== mainId) || !mayBeMainChat(row)) continue;
    const threads = ofAgents.get(provider) ?? [];
    threads.push(threadOf(sessionId, row));
    ofAgents.set(provider, threads);
  }

  // Conversations count too, so an agent that the status doesn't name keeps its threads. One found
  // in both lists stands here more than once, and the groups rely on byName giving it once.
  const addedAgents = [
    ...Object.keys(agents.providers ?? {}),
    ...conversations.map(({ provider }) => provider),
  ].filter(isAcpProvider);
  const providers: ConversationAgent[] = ['claude', 'codex', ...byName(addedAgents)];
  const groups = providers.map((provider) => ({
    provider,
    name: agentProductName(provider),
    fresh: isConnected(availabilityOf(agents, provider)) ? freshFor(provider) : undefined,
    threads: newestFirst(ofAgents.get(provider) ?? []),
  }));
  // Noriva's group is there even without a chat, as a new thread can be begun at any time. The
  // others need a thread or a connected agent.
  return [
    { provider: 'noriva', name: t('main-chat.noriva'), fresh: freshFor('noriva'), threads: newestFirst(own) },
    ...groups.filter(({ fresh, threads }) => fresh !== undefined || threads.length > 0),
  ];
}

/**
 * Sorts in place, so it may only be given arrays made here, not a caller's list. Threads of equal
 * time keep their order.
 */
function newestFirst(threads: PickerThread[]): PickerThread[] {
  return threads.sort((one, other) => other.at - one.at);
}

/** The groups with only what a search finds in them. */
export function matchingGroups(groups: readonly PickerGroup[], search: string): PickerGroup[] {
  // Only spaces count as no search, and all groups are returned.
  const sought = lower(search.trim());
  if (!sought) return [...groups];
  // Makes new group objects, because the picker keeps the given ones for the next search.
  return groups
    .map((group) => ({
      ...group,
      fresh: group.fresh && lower(group.fresh).includes(sought) ? group.fresh : undefined,
      threads: group.threads.filter(({ title }) => lower(title).includes(sought)),
    }))
    .filter(({ fresh, threads }) => fresh !== undefined || threads.length > 0);
}

/**
 * Used on both the search and the titles, so that the language's own rules for capitals apply to
 * both sides.
 */
function lower(text: string): string {
  return text.toLocaleLowerCase(language);
}
