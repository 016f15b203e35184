/*
 * Hands cache reads and writes to the cache service. Both take their key through the same check,
 * so a key that can be stored can also be read.
 */
import { boundedString } from '../checks/values.ts';
import { type Handlers, handle, type ServiceOf } from '../handler.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type Cache = typeof IpcInvoke.cache;

export interface CacheDeps {
  cache: ServiceOf<Cache>;
}

export function cacheHandlers({ cache }: CacheDeps): Handlers<Cache> {
  return {
    get: handle((key) => cache.get(keyOf(key))),
    put: handle((key, value) => cache.put(keyOf(key), value)),
  };
}

function keyOf(value: unknown): string {
  return boundedString(value, 100, 'key');
}
