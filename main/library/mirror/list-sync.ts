/** When the four lists are pulled, and when a reader waits for that. */
import { pullFiles } from '../files/files-pull.ts';
import type { ListKind } from '../library-operations.ts';
import { pullSessions } from '../sessions/sessions-pull.ts';
import { pullTags } from '../tags/tags-pull.ts';
import { pullTodos } from '../todos/writes/todos-pull.ts';
import { refresh } from './refresh.ts';
import { refreshing } from './refreshes.ts';
import { assertCurrent, background, type LibraryScope, orNothing } from './scope.ts';

/** The pull of each list: whoever calls for it joins the one that runs, or starts one. */
const syncSessions = (scope: LibraryScope) => refresh(scope, scope.sessions, pullSessions);
const syncTodos = (scope: LibraryScope) => refresh(scope, scope.todos, pullTodos);
const syncFiles = (scope: LibraryScope) => refresh(scope, scope.files, pullFiles);
const syncTags = (scope: LibraryScope) => refresh(scope, scope.tags, pullTags);

const SYNCS = { sessions: syncSessions, todos: syncTodos, files: syncFiles, tags: syncTags };

/** Ends with a pull that began after the call. */
export async function syncList(scope: LibraryScope, kind: ListKind): Promise<void> {
  await scope[kind].syncing;
  assertCurrent(scope);
  await SYNCS[kind](scope);
}

/** The same for news of the list, which nobody would tell again. */
export function refreshList(scope: LibraryScope, kind: ListKind): Promise<void> {
  return refreshing(scope, `list ${kind}`, () => syncList(scope, kind));
}

/** Pulls after a write whose effects only a pull can tell. */
export function syncSoon(scope: LibraryScope, kind: ListKind): void {
  void orNothing(orNothing(scope[kind].syncing).then(() => refreshList(scope, kind)));
}

/** A read waits for the back end only the first time that a list is read on this computer. */
export async function serve(scope: LibraryScope, kind: ListKind): Promise<void> {
  const list = scope[kind];
  if (list.hydrated()) await serveAtOnce(scope, kind);
  else await SYNCS[kind](scope);
  assertCurrent(scope);
}

/** Serves a list that a read can do without. */
export async function serveAtOnce(scope: LibraryScope, kind: ListKind): Promise<void> {
  const list = scope[kind];
  if (!list.synced) background(SYNCS[kind](scope));
  await list.load();
  assertCurrent(scope);
}

/** Looks for a row that the list doesn't have. It may be newer than the pull that runs. */
export async function pullIfMissing(scope: LibraryScope, kind: ListKind, id: string): Promise<void> {
  const list = scope[kind];
  await list.load();
  if (!list.get(id)) await list.syncing;
  assertCurrent(scope);
  if (!list.get(id)) await SYNCS[kind](scope);
  assertCurrent(scope);
}
