/**
 * Answers that are worth keeping for the next time, so that a screen can draw at once. They lie in the account's own
 * encrypted store and go with it. There is room for so many: what was written longest ago makes way.
 */
import type { LocalStore } from '../account/stores/local-store.ts';
import { numberOf, recordOf, textOf } from '../base/values/stored-values.ts';
import { compareTexts } from '../base/values/text.ts';

const VALUES = 'cache';
const STAMPS = 'cache-stamps';

/** Counted in characters of JSON. */
const MAX_CACHED_BYTES = 2 * 1024 * 1024;
const MAX_TOTAL_BYTES = 32 * 1024 * 1024;
const MAX_ENTRIES = 1000;

type Store = Pick<LocalStore, 'record' | 'records' | 'saveRecords'>;

export interface LocalCacheDeps {
  openStore: () => Promise<Store>;
  nextStamp: () => string;
  log: (line: string) => void;
}

export function createLocalCache({ openStore, nextStamp, log }: LocalCacheDeps) {
  async function keep(key: string, value: unknown): Promise<void> {
    const bytes = JSON.stringify(value)?.length ?? Infinity;
    if (bytes > MAX_CACHED_BYTES) throw new Error('Too large to keep.');
    const store = await openStore();
    // The stamp first: a value without one would never be found to make way.
    store.saveRecords(STAMPS, [{ id: key, value: { used: nextStamp(), bytes } }]);
    store.saveRecords(VALUES, [{ id: key, value }]);
    const outdated = beyondLimits(store.records(STAMPS), key);
    if (outdated.length === 0) return;
    store.saveRecords(VALUES, [], outdated);
    store.saveRecords(STAMPS, [], outdated);
  }

  return {
    get: async (key: string): Promise<unknown> => (await openStore()).record(VALUES, key),
    async put(key: string, value: unknown): Promise<void> {
      try {
        await keep(key, value);
      } catch (failure) {
        const reason = failure instanceof Error ? failure.message : 'unknown error';
        // The rest of a key may tell what somebody looked at.
        log(`[cache] ${key.split(':', 1)[0]} answer not kept: ${reason}`);
        throw failure;
      }
    },
  };
}

/** The entry just written counts as the newest, also when the clock was set back since an earlier run. */
function beyondLimits(stamps: ReadonlyMap<string, unknown>, written: string): string[] {
  const newestFirst = [...stamps]
    .map(([key, stamp]) => ({
      key,
      rank: key === written ? 1 : 0,
      used: textOf(recordOf(stamp).used) ?? '',
      bytes: numberOf(recordOf(stamp).bytes) ?? 0,
    }))
    .sort((one, other) => other.rank - one.rank || compareTexts(other.used, one.used));
  let total = 0;
  const last = newestFirst.findIndex(({ bytes }, place) => {
    total += bytes;
    return place >= MAX_ENTRIES || total > MAX_TOTAL_BYTES;
  });
  return last === -1 ? [] : newestFirst.slice(last).map(({ key }) => key);
}
