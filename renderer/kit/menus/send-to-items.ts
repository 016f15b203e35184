/*
 * Builds the "send to" entry with its submenu, and turns a chosen id back into a recipient. The id
 * carries the whole choice, so both halves must agree on its form. A thread's id is resolved
 * against the list passed to `sendToChoice`, which therefore has to be the one the menu was built
 * from. When the submenu would grow too long, threads at the end of the list give way first.
 */
import { isConversationProvider, providerName } from '../../../main/conversation/threads/agent-providers.ts';
import { MAX_MENU_ITEMS, type MenuItem } from '../../../main/shell/windows/window-records.ts';
import { agentProductName, fullName } from '../threads/agent-names.ts';
import type { RecentThread } from '../threads/recent-threads.ts';
import type { AgentChoice, RecipientPick } from '../threads/recipients.ts';
import { t } from '../translator.ts';
import { greyedUnless, joinGroups, menuLabel } from './menu-items.ts';

interface SendToOptions {
  /** The newest first. */
  threads?: readonly RecentThread[];
  allowWriteFirst?: boolean;
  enabled?: boolean;
}

export function sendToMenuItems(
  agents: readonly AgentChoice[],
  { threads = [], allowWriteFirst = false, enabled = true }: SendToOptions = {},
): MenuItem[] {
  const noriva = [{ id: 'send:noriva', label: t('ask.noriva') }];
  const agentItems = agents.map(({ provider }) => ({
    id: `send:agent:${provider}`,
    label: provider === 'tovra' ? providerName(provider) : agentProductName(provider),
  }));
  const threadItems = threads.map((thread) => ({
    id: `send:thread:${thread.sessionId}`,
    label: threadLabel(thread),
  }));
  const write = allowWriteFirst ? [{ id: 'send:write', label: t('ask.add-note-first') }] : [];

  // Counts entries and lines together: 13 agents with the writing entry give 15 entries and two
  // lines, 17 in all.
  const without = joinGroups([noriva, agentItems, write]).length;
  // With one entry too many the menu wouldn't open: the oldest threads make room, and for the line before them.
  const room = Math.max(0, MAX_MENU_ITEMS - without - 1);
  // With no room the thread group is empty, and `joinGroups` leaves out its line as well.
  const submenu = joinGroups([noriva, agentItems, threadItems.slice(0, room), write]);
  return [{ id: 'send-to', label: t('list.send-to'), ...greyedUnless(enabled), submenu }];
}

function threadLabel({ provider, title }: RecentThread): string {
  const name = provider === 'noriva' ? title : fullName(provider, title);
  return menuLabel(name, fullName(provider));
}

/**
 * These prefixes must match the ids that `sendToMenuItems` writes out.
 */
const AGENT = 'send:agent:';
const THREAD = 'send:thread:';

/** What was chosen there, given the threads that the menu was made with. */
export function sendToChoice(id: string, threads: readonly RecentThread[] = []): RecipientPick | undefined {
  if (id === 'send:noriva') return { kind: 'noriva' };
  if (id === 'send:write') return { kind: 'write' };
  if (id.startsWith(AGENT)) {
    // Cut by length, not split at colons, since a provider such as "acp:gemini" contains one.
    const provider = id.slice(AGENT.length);
    return isConversationProvider(provider) ? { kind: 'agent', provider } : undefined;
  }
  const thread = threads.find(({ sessionId }) => id === THREAD + sessionId);
  return thread && { kind: 'thread', thread };
}
