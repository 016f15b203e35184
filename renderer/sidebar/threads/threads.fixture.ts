/*
 * Builds small records of chats, agent conversations and computer sessions, and runs them through
 * the sidebar's own steps: threadEntries, then arranged, then threadTrees and treeGroups. The
 * record builders spread the caller's fields last, so a test names only what it is about.
 */
import type { ComputerSession } from '../../../main/agents/computer/computer-session.ts';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import {
  EMPTY_THREAD_ORDER,
  type ThreadOrder,
  type ThreadSection,
} from '../../../main/shell/thread-order/thread-order.ts';
import type { ListedChat } from '../../kit/threads/recent-threads.ts';
import { arranged, type ThreadEntry, type ThreadSources, threadEntries } from './thread-entries.ts';
import { threadTrees } from './thread-trees.ts';
import { treeGroups } from './tree-groups.ts';
import type { Tree } from './use-thread-lists.ts';

/** `at` is when it began, in milliseconds. */
export function chat(id: string, at = 0, more: Partial<ListedChat> = {}): ListedChat {
  const createdAt = new Date(at).toISOString();
  return { id, title: id, createdAt, updatedAt: createdAt, ...more };
}

export function conversation(
  id: string,
  at = 0,
  more: Partial<AgentConversationRow> = {},
): AgentConversationRow {
  // The provider and device match those of `session`, so a `providerThreadId` of 'x' here
  // continues `session('x')`.
  return {
    sessionId: id,
    title: id,
    provider: 'claude',
    deviceId: 'desk',
    createdAt: new Date(at).toISOString(),
    running: false,
    needsYou: 0,
    stopUnconfirmed: false,
    ...more,
  };
}

export function session(threadId: string, more: Partial<ComputerSession> = {}): ComputerSession {
  const place = { deviceId: 'desk', folder: 'tides', workspaceId: 'tides' };
  // Without a `startedAt`, an entry takes its start from `lastActive`. Sessions therefore all
  // start at 0 by default, and the larger id comes first.
  return { threadId, title: threadId, provider: 'claude', lastActive: 0, busy: false, ...place, ...more };
}

export type ListedThreads = Partial<ThreadSources> & { order?: ThreadOrder };

export function entriesOf({ order = EMPTY_THREAD_ORDER, ...sources }: ListedThreads): readonly ThreadEntry[] {
  const entries = threadEntries({ topics: [], conversations: [], onScreen: () => false, ...sources });
  return arranged(entries, order);
}

/**
 * The headings come from `sections` alone. The order given to `entriesOf` only sets each row's
 * place and section, so a test of groups passes its sections to both.
 */
export function treeOf(entries: readonly ThreadEntry[], sections: readonly ThreadSection[] = []): Tree {
  const trees = threadTrees(entries);
  return { trees, groups: treeGroups(trees, sections), sections };
}
