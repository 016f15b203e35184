/** A conversation's row before the back end has told of it, so that a window can open the conversation at once. */
import { present, type StoredRecord, unlessEmpty } from '../../base/values/stored-values.ts';
import type { SessionRecord } from '../../conversation/events/session-record.ts';
import type { ThreadStartBody } from '../../conversation/message-list/kept-writes.ts';
import { providerName } from '../../conversation/threads/agent-providers.ts';
import type { AgentsStatus, Workspace } from '../computer/agents-status.ts';

interface NewSession extends Pick<ThreadStartBody, 'provider' | 'todo'> {
  id: string;
  deviceId: string;
  workspace: Workspace | undefined;
}

export function workspacesOf(
  { devices }: Pick<AgentsStatus, 'devices'>,
  deviceId: string | undefined,
): Workspace[] {
  return devices.find((device) => device.deviceId === deviceId)?.workspaces ?? [];
}

/** The record of a session that the back end has just made, and in which nothing was said. */
export function initialRecord(session: NewSession, now: number): SessionRecord {
  const agent = present({ ...agentIn(session), todoId: session.todo?.id });
  return { ...rowOf(session, { agent }, now), hasEvents: false };
}

/** The record of a session that the back end doesn't have yet, with its first message on the way. */
export function localThreadRecord(
  thread: NewSession & Pick<ThreadStartBody, 'parent' | 'sources'>,
  now: number,
): SessionRecord {
  const { parent, sources = [] } = thread;
  const askSessionIds = unlessEmpty([
    ...new Set(sources.filter(({ kind }) => kind === 'session').map(({ id }) => id)),
  ]);
  const state = present({ localOnly: true, agent: agentIn(thread), parent, askSessionIds });
  return { ...rowOf(thread, state, now), hasEvents: true };
}

function agentIn({ provider, deviceId, workspace }: NewSession) {
  return present({
    provider,
    deviceId,
    workspace: workspace && { id: workspace.id, label: workspace.label },
  });
}

function rowOf({ id, provider, todo }: NewSession, state: StoredRecord, now: number): SessionRecord {
  const time = new Date(now).toISOString();
  const title = todo?.title ?? providerName(provider);
  return { id, sessionType: 'chat', title, description: '', state, createTime: time, updateTime: time };
}
