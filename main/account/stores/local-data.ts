/**
 * The mirror of the back end on this computer. It belongs to one sign-in: the next one starts with an empty file,
 * and what earlier sign-ins and earlier versions left behind is deleted, once whatever must outlive it has moved on.
 */
import { createHash } from 'node:crypto';
import { join } from 'node:path';
import { CORE_RESULT_DELIVERY_INTENTS } from '../core-usage/result-deliveries.ts';
import { AuthRequiredError } from '../sign-in/sign-in-errors.ts';
import {
  type DatabaseKey,
  namesIn,
  openFile,
  prepareFile,
  removeFiles,
  StorageError,
  withoutCompanion,
} from './encrypted-database.ts';
import { createStore, type LocalStore, openStore } from './local-store.ts';

/** Raised when the mirror takes another form: it is then filled anew. */
const CACHE_VERSION = 5;
const DATABASE = /^[0-9a-f]{32}(?:\.v\d+)?\.db$/;

/** Messages to agents that earlier versions kept here. They are only carried until the outbox takes them. */
export const EARLIER_SENDS = 'agent-sends';

/** What is written and not said yet, which no back end could bring back. */
export const KEPT_DRAFTS = 'drafts';

export interface LocalDataDeps {
  dir: string;
  /** The stored sign-in's session, or nothing while signed out. */
  sessionId: () => Promise<string | undefined>;
  key: DatabaseKey;
  /** Takes out of a store that is about to be closed for good what must be kept. */
  beforeDiscard?: (store: LocalStore) => void;
}

export interface LocalData {
  /** The store of the current sign-in. */
  open: () => Promise<LocalStore>;
  /** Deletes everything, of every sign-in. */
  erase: () => void;
}

export function createLocalData({ dir, sessionId, key, beforeDiscard }: LocalDataDeps): LocalData {
  let held: { name: string; store: LocalStore } | undefined;

  async function open(): Promise<LocalStore> {
    const session = await sessionId();
    if (!session) throw new AuthRequiredError();
    // No pause from here on, so that two callers never open two stores.
    const hash = createHash('sha256').update(session).digest('hex').slice(0, 32);
    const name = `${hash}.v${CACHE_VERSION}.db`;
    if (held?.name !== name) {
      letGo();
      held = { name, store: openCurrent(hash, name) };
    }
    return held.store;
  }

  /** The mirror can always be filled again, so a disk that refuses costs no more than the time for that. */
  function openCurrent(hash: string, name: string): LocalStore {
    const databaseKey = key();
    let store: LocalStore;
    try {
      store = openStore(join(dir, name), databaseKey);
    } catch (failure) {
      if (!(failure instanceof StorageError)) throw failure;
      console.error('[store] the library stays in memory until the next start:', failure.message);
      return openStore(':memory:', databaseKey);
    }
    const unread = carryEarlierSends(store, hash, name);
    handOffOthers(name);
    try {
      removeFiles(dir, (other) => isCacheDatabase(other) && other !== name && !unread.includes(other));
    } catch (failure) {
      console.error('[store] could not delete earlier files:', failure);
    }
    return store;
  }

  /** Brings over what earlier versions of this sign-in's file hold, and answers which of them can't be read. */
  function carryEarlierSends(into: LocalStore, hash: string, name: string): string[] {
    return namesIn(dir)
      .filter((other) => DATABASE.test(other) && other.startsWith(hash) && other !== name)
      .filter((other) => {
        try {
          prepareFile(join(dir, other), key());
          reading(other, (earlier) => {
            for (const kind of [EARLIER_SENDS, KEPT_DRAFTS, CORE_RESULT_DELIVERY_INTENTS]) {
              into.saveRecords(
                kind,
                [...earlier.records(kind)].map(([id, value]) => ({ id, value })),
              );
            }
          });
          return false;
        } catch {
          return true;
        }
      });
  }

  function handOffOthers(except: string | undefined): void {
    if (!beforeDiscard) return;
    for (const name of namesIn(dir)) {
      if (!DATABASE.test(name) || name === except) continue;
      try {
        reading(name, handOff);
      } catch {
        console.warn('[CORE_USAGE] result delivery intent read failed', {
          reason: 'cache_discard_read_failed',
        });
      }
    }
  }

  function reading(name: string, read: (store: LocalStore) => void): void {
    const store = openFile(join(dir, name), key(), createStore);
    try {
      read(store);
    } finally {
      store.close();
    }
  }

  function handOff(store: LocalStore): void {
    try {
      beforeDiscard?.(store);
    } catch {
      console.warn('[CORE_USAGE] result delivery intent transfer failed', {
        reason: 'cache_discard_transfer_failed',
        count: countIntents(store),
      });
    }
  }

  function letGo(): void {
    if (!held) return;
    const { store } = held;
    held = undefined;
    handOff(store);
    store.close();
  }

  return {
    open,
    erase() {
      const closed = held?.name;
      letGo();
      handOffOthers(closed);
      removeFiles(dir, isCacheDatabase);
    },
  };
}

/** Whether a file is a mirror of this or of an earlier version, or a copy that was left of one. */
function isCacheDatabase(name: string): boolean {
  return DATABASE.test(withoutCompanion(name).replace(/\.(?:encrypting|unreadable(?:-\d+)?)$/, ''));
}

function countIntents(store: LocalStore): number | undefined {
  try {
    return store.records(CORE_RESULT_DELIVERY_INTENTS).size;
  } catch {
    return undefined;
  }
}
