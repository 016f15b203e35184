/** What the three kinds of thread each call their name, their place in a window, and their work. */
import { dotted } from '../../../main/base/values/text.ts';
import { providerName } from '../../../main/conversation/threads/agent-providers.ts';
import type { Route } from '../../../main/shell/windows/window-tabs.ts';
import type { ComputerPresence } from '../../kit/threads/conversation-rows.ts';
import { sessionTitle } from '../../kit/threads/session-keys.ts';
import { t } from '../../kit/translator.ts';
import type { DeletedThread } from '../../window/state/shell-state.ts';
import type { ThreadEntry } from './thread-entries.ts';

export function titleOf(entry: ThreadEntry): string {
  if (entry.kind === 'computer') return sessionTitle(entry.session);
  return entry.kind === 'chat' ? entry.chat.title : entry.conversation.title;
}

/** A session on a computer is opened as the conversation that was made of it. */
export function routeOf({ kind }: ThreadEntry, sessionId: string): Route {
  return kind === 'chat'
    ? { section: 'noriva', topic: sessionId }
    : { section: 'noriva', conversationId: sessionId };
}

export function deleteRequestOf(entry: ThreadEntry): DeletedThread {
  return {
    sessionId: entry.id,
    title: titleOf(entry),
    running: entry.kind === 'agent' && entry.conversation.running,
    ...(entry.kind === 'chat' && entry.chat.working && { continues: true }),
  };
}

/** Work that may still finish weighs more than work that stops. */
export function deleteWarning(entries: readonly ThreadEntry[]): string {
  const requests = entries.map(deleteRequestOf);
  if (requests.some(({ continues }) => continues)) return t('sidebar.delete-topics-continue');
  return t(
    requests.some(({ running }) => running) ? 'sidebar.delete-topics-running' : 'sidebar.delete-topics-body',
  );
}

/** Who works in it, and where. */
export function tooltipOf(entry: ThreadEntry, computers: readonly ComputerPresence[]): string | undefined {
  if (entry.kind === 'chat') return undefined;
  const { provider, deviceId } = entry.kind === 'agent' ? entry.conversation : entry.session;
  if (provider === 'tovra') return providerName(provider);
  const computer = computers.find((each) => each.deviceId === deviceId)?.name;
  const folder = entry.kind === 'agent' ? entry.conversation.workspaceLabel : entry.session.folder;
  return dotted(providerName(provider), computer, folder);
}
