import type { SessionRecord } from '../../conversation/events/session-record.ts';
import { agentOf } from '../../conversation/threads/agent-info.ts';
import { isTovraConversation } from '../../conversation/threads/tovra.ts';
import { newestFirst } from '../mirror/newest-first.ts';
import type { LibraryScope } from '../mirror/scope.ts';

/** The conversations with agents, the most recent first. Of those with Tovra, only the oldest counts. */
export function agentSessions({ sessions }: LibraryScope): SessionRecord[] {
  const rows: SessionRecord[] = [];
  let tovra: SessionRecord | undefined;
  for (const row of sessions.items().values()) {
    if (!row.state?.agent) continue;
    if (agentOf(row)) rows.push(row);
    else if (isTovraConversation(row) && (!tovra || isOlder(row, tovra))) tovra = row;
  }
  return newestFirst(tovra ? [...rows, tovra] : rows, ({ updateTime }) => updateTime);
}

function isOlder(one: SessionRecord, other: SessionRecord): boolean {
  return (one.createTime ?? '') < (other.createTime ?? '');
}
