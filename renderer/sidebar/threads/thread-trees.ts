/** Threads stand under the one that they were started from. The links come from outside, and may lead anywhere. */
import type { ThreadEntry } from './thread-entries.ts';

export interface ThreadTree {
  root: ThreadEntry;
  /** All that hangs under it, depth first. */
  threads: readonly ThreadEntry[];
}

const NO_THREADS: readonly ThreadEntry[] = [];

/** The main chat first, then what is pinned, each in the user's order. */
export function threadTrees(entries: readonly ThreadEntry[]): ThreadTree[] {
  const topOf = threadTopOf(entries);
  const roots = new Set<ThreadEntry>();
  const members = new Map<ThreadEntry, ThreadEntry[]>();
  for (const entry of entries) {
    const top = entry.parent || entry.root ? (topOf(entry.id) ?? entry) : entry;
    roots.add(top);
    if (top !== entry) addTo(members, top, entry);
  }
  return [...roots].sort(byRank).map((root) => {
    // Links that contradict each other can make a thread the top of others and a member too. It is listed once.
    const threads = members.get(root)?.filter((entry) => !roots.has(entry));
    return { root, threads: threads ? depthFirst(threads) : NO_THREADS };
  });
}

export function rowsOfTree({ root, threads }: ThreadTree): ThreadEntry[] {
  return [root, ...threads];
}

/** The nearest detached thread above an entry, else where its root links end. */
export function threadTopOf(entries: readonly ThreadEntry[]): (id: string) => ThreadEntry | undefined {
  const byId = new Map<string | undefined, ThreadEntry>();
  for (const entry of entries) byId.set(entry.id, entry);

  function wayUp(from: ThreadEntry, link: 'parent' | 'root'): ThreadEntry[] {
    const way: ThreadEntry[] = [];
    for (let at = byId.get(from.id); at && !way.includes(at); at = byId.get(at[link])) way.push(at);
    return way;
  }

  return (id) => {
    const entry = byId.get(id);
    return entry && (wayUp(entry, 'parent').find(({ detached }) => detached) ?? wayUp(entry, 'root').at(-1));
  };
}

function depthFirst(members: ThreadEntry[]): ThreadEntry[] {
  if (members.length < 2) return members;
  members.sort(byStart);
  const ids = new Set(members.map(({ id }) => id));
  const children = new Map<string, ThreadEntry[]>();
  const underRoot: ThreadEntry[] = [];
  for (const member of members) {
    const { id, parent } = member;
    if (parent && parent !== id && ids.has(parent)) addTo(children, parent, member);
    else underRoot.push(member);
  }

  const family = (entry: ThreadEntry): ThreadEntry[] => [
    entry,
    ...(children.get(entry.id) ?? []).flatMap(family),
  ];
  const listed = underRoot.flatMap(family);
  if (listed.length === members.length) return listed;
  // Parents in a circle are out of the root's reach: they stand directly under it, and so does all below them.
  const reached = new Set(listed);
  return [...underRoot, ...members.filter((member) => !reached.has(member))]
    .sort(byStart)
    .flatMap((entry) => (reached.has(entry) ? family(entry) : entry));
}

function addTo<Key>(lists: Map<Key, ThreadEntry[]>, key: Key, entry: ThreadEntry) {
  const list = lists.get(key);
  if (list) list.push(entry);
  else lists.set(key, [entry]);
}

function byRank(one: ThreadEntry, other: ThreadEntry): number {
  return rankOf(other) - rankOf(one) || byPlace(one, other);
}

function rankOf({ main, pinned }: ThreadEntry): number {
  return (main ? 2 : 0) + (pinned ? 1 : 0);
}

/** Larger stands higher. */
export function orderValueOf({ place, startedAt }: ThreadEntry): number {
  return place ?? startedAt;
}

export function byPlace(one: ThreadEntry, other: ThreadEntry): number {
  return orderValueOf(other) - orderValueOf(one) || byStart(one, other);
}

export function byStart(one: ThreadEntry, other: ThreadEntry): number {
  return other.startedAt - one.startedAt || Number(other.id > one.id) - Number(other.id < one.id);
}
