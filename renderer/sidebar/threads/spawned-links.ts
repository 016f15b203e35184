/** An agent may start further sessions by itself. Only its computer knows of that, so the links are made here. */
import { continuedSession, sessionKey } from '../../kit/threads/session-keys.ts';
import type { ThreadEntry } from './thread-entries.ts';

export interface SpawnKey {
  deviceId: string;
  provider: string;
  threadId: string;
  parentThreadId?: string;
}

export function spawnedSessionOf(entry: ThreadEntry): SpawnKey | undefined {
  if (entry.kind === 'chat') return undefined;
  if (entry.kind === 'computer') return entry.session;
  const session = continuedSession(entry.conversation);
  if (!session) return undefined;
  const { deviceId, provider, threadId } = session;
  return { deviceId, provider, threadId, parentThreadId: entry.conversation.parentThreadId };
}

/** A spawned session hangs under its spawner, and so joins the tree that the spawner is in. */
export function withSpawnedLinks(
  entries: ThreadEntry[],
  spawnKeyOf: (entry: ThreadEntry) => SpawnKey | undefined,
): ThreadEntry[] {
  const spawners = spawnersOf(entries, spawnKeyOf);
  if (spawners.size === 0) return entries;
  return entries.map((entry) => {
    const spawner = spawners.get(entry);
    const top = spawner && topSpawner(entry, spawners);
    return spawner && top ? { ...entry, parent: spawner.id, root: top.root ?? top.id } : entry;
  });
}

function spawnersOf(
  entries: readonly ThreadEntry[],
  spawnKeyOf: (entry: ThreadEntry) => SpawnKey | undefined,
): Map<ThreadEntry, ThreadEntry> {
  const wanted = new Map<ThreadEntry, string>();
  const parentIds = new Set<string>();
  for (const entry of entries) {
    const key = entry.root ? undefined : spawnKeyOf(entry);
    if (!key?.parentThreadId) continue;
    wanted.set(entry, sessionKey({ ...key, threadId: key.parentThreadId }));
    parentIds.add(key.parentThreadId);
  }

  const byKey = new Map<string, ThreadEntry>();
  for (const entry of wanted.size > 0 ? entries : []) {
    const key = spawnKeyOf(entry);
    if (key && parentIds.has(key.threadId)) byKey.set(sessionKey(key), entry);
  }

  const spawners = new Map<ThreadEntry, ThreadEntry>();
  for (const [entry, key] of wanted) {
    const spawner = byKey.get(key);
    if (spawner && spawner !== entry) spawners.set(entry, spawner);
  }
  return spawners;
}

/** The thread at the top of those that started each other; none where the way up leads in a circle. */
function topSpawner(
  entry: ThreadEntry,
  spawners: ReadonlyMap<ThreadEntry, ThreadEntry>,
): ThreadEntry | undefined {
  const met = new Set([entry]);
  let top = entry;
  for (let next = spawners.get(top); next; next = spawners.get(top)) {
    if (met.has(next)) return undefined;
    met.add(next);
    top = next;
  }
  return top;
}
