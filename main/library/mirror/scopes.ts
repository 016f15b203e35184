/**
 * One scope for each sign-in, made at its first use, and the two ways in which an operation gets at it. A scope whose
 * store is over, as when its file turns out to be damaged, ends early: the next one begins with the new store.
 */
import { StaleSessionError } from '../../account/sign-in/sign-in-errors.ts';
import { isUnreadable } from '../../account/stores/encrypted-database.ts';
import { paced } from '../../base/paced.ts';
import { withoutWaiting } from '../../base/without-waiting.ts';
import { readSession } from '../../conversation/events/session-record.ts';
import { heldMainChat } from '../chats/main-chat.ts';
import { removeForgottenLogs } from '../events/event-log.ts';
import { toLibraryError } from '../library-error.ts';
import { LIST_KINDS } from '../library-operations.ts';
import { createUseStamps } from '../use-stamps.ts';
import { keptRecords } from './kept-records.ts';
import type { LibraryDependencies } from './library-dependencies.ts';
import { mirror } from './list-mirror.ts';
import {
  announce,
  assertCurrent,
  background,
  type LibraryScope,
  orNothing,
  type PassingState,
} from './scope.ts';
import {
  ACTIVITY_SYNCED,
  CHAT_INFO,
  DETAILS,
  FILE_TEXTS,
  READS,
  readChatInfo,
  readCursor,
  readDetailStamp,
  readFile,
  readFileText,
  readSyncedActivity,
  readTagRecord,
  readTodo,
} from './stored-records.ts';
import { syncAll } from './sync-all.ts';

type InScope = <Args extends unknown[], Result>(
  work: (scope: LibraryScope, ...args: Args) => Result | Promise<Result>,
) => (...args: Args) => Promise<Result>;

export interface Scopes {
  /** The present sign-in's scope, for those who can't wait for it. */
  loaded: () => LibraryScope | undefined;
  /** For other services: failures pass as they are. */
  direct: InScope;
  /** For pages: every failure is a `LibraryError`, and no answer outlives its sign-in. */
  guarded: InScope;
}

/** Each may be a quarter of a megabyte. */
const TEXTS_AT_A_TIME = 8;

export function createScopes(deps: LibraryDependencies): Scopes {
  const arriving = new Set<string>();
  let latest: { generation: number; hydration: Promise<LibraryScope>; scope?: LibraryScope } | undefined;

  function current(): Promise<LibraryScope> {
    const generation = deps.generation();
    if (latest?.generation === generation) return latest.hydration;
    const hydration = hydrate(deps, generation, arriving).catch((failure) => {
      if (!isUnreadable(failure)) throw failure;
      return hydrate(deps, generation, arriving);
    });
    const begun: NonNullable<typeof latest> = { generation, hydration };
    latest = begun;
    begun.hydration.then(
      (scope) => {
        begun.scope = scope;
      },
      () => {
        if (latest === begun) latest = undefined;
      },
    );
    return begun.hydration;
  }

  /** The pages read again, whatever has failed to reach them, and the next scope sends what this one can't any more. */
  function endWithStore(scope: LibraryScope): void {
    if (latest?.scope !== scope || !scope.store.isOver()) return;
    latest = undefined;
    for (const kind of LIST_KINDS) announce(scope, { kind });
    // What it is sending ends first: the same words sent twice at a time could arrive behind newer ones.
    background(orNothing(scope.sending?.done).then(current).then(syncAll));
  }

  const direct: InScope =
    (work) =>
    async (...args) => {
      const scope = await current();
      assertCurrent(scope);
      try {
        return await work(scope, ...args);
      } finally {
        endWithStore(scope);
      }
    };

  const guarded: InScope =
    (work) =>
    async (...args) => {
      const generation = deps.generation();
      try {
        const result = await direct(work)(...args);
        if (deps.generation() !== generation) throw new StaleSessionError();
        return result;
      } catch (failure) {
        throw toLibraryError(failure, deps.generation() !== generation);
      }
    };

  return {
    direct,
    guarded,
    loaded: () => (latest?.generation === deps.generation() ? latest.scope : undefined),
  };
}

const run = withoutWaiting('[library] a step failed:');

async function hydrate(
  deps: LibraryDependencies,
  generation: number,
  arriving: Set<string>,
): Promise<LibraryScope> {
  const store = await deps.store();
  if (deps.generation() !== generation) throw new StaleSessionError();
  const marks = store.marks();
  const scope: LibraryScope = {
    deps,
    generation,
    store,
    marks,
    arriving,
    usedNow: createUseStamps(deps.now),
    pace: paced(
      ({ step }) => deps.generation() === generation && run(step),
      deps.schedule,
      ({ rest }) => rest,
      ({ key }) => key,
    ),
    sessions: mirror(store, 'sessions', readSession, marks.get('sessions')),
    todos: mirror(store, 'todos', readTodo, marks.get('todos')),
    files: mirror(store, 'files', readFile, marks.get('files')),
    tags: mirror(store, 'tags', readTagRecord, marks.get('tags')),
    details: keptRecords(store, DETAILS, readDetailStamp),
    fileTexts: keptRecords(store, FILE_TEXTS, readFileText, TEXTS_AT_A_TIME),
    chatInfo: keptRecords(store, CHAT_INFO, readChatInfo),
    reads: keptRecords(store, READS, readCursor),
    activitySynced: keptRecords(store, ACTIVITY_SYNCED, readSyncedActivity),
    mainChat: heldMainChat(store),
    ...nothingKnown(),
  };
  // Nearly every operation looks at the sessions, and whether they are read. The rest is read by those that need it.
  await scope.sessions.load();
  await scope.reads.load();
  removeForgottenLogs(scope);
  return scope;
}

function nothingKnown(): PassingState {
  return {
    sessionDrops: new Map(),
    uploads: new Map(),
    open: {},
    eventSyncs: new Map(),
    detailSyncs: new Map(),
    replies: new Map(),
    logs: new Map(),
    running: new Map(),
    made: new Map(),
    deciding: new Map(),
    learning: new Set(),
    missed: new Map(),
    missedTurns: 0,
    notesSaves: new Map(),
    activity: new Map(),
    placed: { pulls: 0, held: new Map(), stored: new Map() },
    asked: new Map(),
  };
}
