/**
 * The lists of the library. They are read whenever a screen opens and at every change, so only what differs from the
 * edition that the window has crosses the bridge. Everybody who shows one shares the answer.
 */
import { useEffect } from 'react';
import {
  type Edition,
  type PackedChanges,
  unpacked,
  withChanges,
} from '../../../main/bridge/rows-crossing.ts';
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { ChangeKind, LibraryChange } from '../../../main/library/library-change.ts';
import { useApi, useMemory } from '../api.tsx';
import { useContextLayer } from '../status/context-layer.ts';
import type { CachedRead } from './cached-read.ts';
import { ofLists } from './library-changes.ts';
import { type ReadCache, recall, remember, sharedRead } from './read-cache.ts';
import { sameAccountCheck } from './same-account.ts';
import { withKnownParts } from './unchanged-parts.ts';
import { useAsync } from './use-cached.ts';

interface List<Row> {
  key: string;
  live: readonly ChangeKind[];
  changes: (api: BridgeObject, had?: number) => Promise<PackedChanges<Row>>;
  /** Of these, the changes that matter. */
  matches?: (change: LibraryChange) => boolean;
}

const RECORDINGS = listOf('sessions', ['sessions', 'tags'], ({ library }, had) =>
  library.recordingChanges(had),
);
const CHATS = listOf('chats', ['sessions', 'tags'], ({ library }, had) => library.chatChanges(had));
const FILES = listOf('files', ['files', 'tags'], ({ library }, had) => library.fileChanges(had));
const TODOS = listOf('todos', ['todos'], ({ library }, had) => library.todoChanges(had));
const CONVERSATIONS = listOf(
  'agent-conversations',
  ['sessions', 'events', 'tags'],
  ({ agents }, had) => agents.conversationChanges(had),
  ofLists,
);
const NAMING = listOf('naming', ['people', 'sessions'], ({ people }, had) => people.namingChanges(had));

export const useRecordings = () => useList(RECORDINGS);
/** The chats with the product AI. Where they aren't `needed`, none is read. */
export const useChats = (needed = true) => useList(CHATS, needed);
export const useFileList = () => useList(FILES);
/** All to-dos but the dismissed ones. */
export const useTodoRows = (needed = true) => useList(TODOS, needed);
/** The user's conversations with agents. */
export const useConversations = (needed = true) => useList(CONVERSATIONS, needed);
/** The recordings in which somebody has no name yet. */
export const useNamingRecordings = (needed: boolean) => useList(NAMING, needed);

/** By then the window shows what the person came for. */
const WARM_AFTER_MS = 5000;

/** Reads the longest lists ahead, so that their screens open at once the first time too. */
export function useWarmLists() {
  const api = useApi();
  const memory = useMemory('useWarmLists');
  const { phase1: namesSpeakers } = useContextLayer();
  useEffect(() => {
    async function warm<Row extends object>(list: List<Row>) {
      const isSameAccount = sameAccountCheck();
      const rows = await sharedRead(memory, list.key, () => readRows(list, api, memory), 'open');
      if (isSameAccount() && !recall(memory, list.key)) remember(memory, list.key, rows);
    }
    const timer = setTimeout(() => {
      // What can't be read ahead is read when its screen opens.
      warm(RECORDINGS)
        .then(() => warm(FILES))
        .then(() => (namesSpeakers ? warm(NAMING) : undefined))
        .catch(() => {});
    }, WARM_AFTER_MS);
    return () => clearTimeout(timer);
  }, [api, memory, namesSpeakers]);
}

function listOf<Row>(
  key: string,
  live: readonly ChangeKind[],
  changes: List<Row>['changes'],
  matches?: List<Row>['matches'],
): List<Row> {
  return { key, live, changes, matches };
}

const NEVER: readonly ChangeKind[] = [];

function useList<Row extends object>(list: List<Row>, needed = true): CachedRead<Row[]> {
  const api = useApi();
  const memory = useMemory('useList');
  return useAsync(
    async () => (needed ? readRows(list, api, memory) : []),
    needed ? list.key : `no-${list.key}`,
    needed ? list.live : NEVER,
    list.matches,
  );
}

async function readRows<Row extends object>(
  { key, changes }: List<Row>,
  api: BridgeObject,
  memory: ReadCache,
): Promise<Row[]> {
  const isSameAccount = sameAccountCheck();
  const known = memory.lists.get(key) as Edition<Row> | undefined;
  const news = await unpacked(await changes(api, known?.edition), () => scheduler.yield());
  const { edition, rows: answered } = withChanges(known?.rows ?? [], news);
  // As screens will remember them: next time nobody needs to compare what hasn't changed.
  const rows = withKnownParts(known?.rows, answered);
  if (isSameAccount()) memory.lists.set(key, { edition, rows });
  return rows;
}
