/**
 * How screens read: the remembered answer is there at once, the read behind it makes it right, and every change that
 * the core tells of makes it right again.
 */
import { useCallback, useEffect, useEffectEvent, useLayoutEffect, useMemo, useState } from 'react';
import type { ChangeKind, LibraryChange } from '../../../main/library/library-change.ts';
import { useApi, useMemory } from '../api.tsx';
import { type CachedRead, createKeyRead } from './cached-read.ts';
import { followChanges } from './library-changes.ts';
import { recall, remember } from './read-cache.ts';
import type { SettingRead } from './setting-reads.ts';
import { warmSettings } from './warm-settings.ts';

export interface CachedOptions {
  /** The kinds of change after which it is read again. */
  live?: readonly ChangeKind[];
  /** Of these, the changes that matter. */
  matches?: (change: LibraryChange) => boolean;
  /** The answer is kept for the next start of the window. */
  keep?: boolean;
}

export function useCached<Value>(
  load: () => Promise<Value>,
  key: string,
  { live = [], matches = () => true, keep = false }: CachedOptions = {},
): CachedRead<Value> {
  const memory = useMemory('useCached');
  const { cache, library } = useApi();
  const matters = useEffectEvent(matches);
  const kinds = live.join(' ');

  // biome-ignore lint/correctness/useExhaustiveDependencies: a newer way to load is handed on below
  const read = useMemo(
    () => createKeyRead({ memory, key, load, shared: kinds !== '', kept: keep ? cache : undefined }),
    [memory, key, kinds, keep, cache],
  );
  useLayoutEffect(() => read.loadWith(load), [read, load]);
  const [latest, setLatest] = useState({ of: read, shown: read.first });

  useEffect(() => {
    read.open((shown) => setLatest({ of: read, shown }));
    return read.close;
  }, [read]);

  useEffect(() => {
    if (!kinds) return;
    const followed = new Set(kinds.split(' '));
    return followChanges(library, (change) => {
      if (followed.has(change.kind) && matters(change)) read.follow(change);
    });
  }, [read, library, kinds]);

  return latest.of === read ? latest.shown : read.first;
}

/** Reads what belongs to the window's session only. */
export function useAsync<Value>(
  load: () => Promise<Value>,
  key: string,
  live?: readonly ChangeKind[],
  matches?: CachedOptions['matches'],
): CachedRead<Value> {
  return useCached(load, key, { live, matches });
}

const SETTINGS: readonly ChangeKind[] = ['settings'];

/** Reads a setting, which is there at once, also when a window has just started. */
export function useSetting<Value>(
  load: () => Promise<Value>,
  key: string,
  live = SETTINGS,
): CachedRead<Value> {
  return useCached(load, key, { live, keep: true });
}

export function useSettingRead<Value>({ load, key }: SettingRead<Value>, live = SETTINGS): CachedRead<Value> {
  const api = useApi();
  return useSetting(() => load(api), key, live);
}

/** Reads the settings ahead of time, so that their pages open complete. */
export function useWarmSettings(reads: readonly SettingRead[]) {
  const api = useApi();
  const memory = useMemory();
  useEffect(() => {
    warmSettings(memory, api, reads);
  }, [memory, api, reads]);
}

/** Puts a known answer where the next screen will look for it. */
export function useSeedAsync(): (key: string, value: unknown, onlyIfAbsent?: boolean) => void {
  const memory = useMemory();
  return useCallback(
    (key, value, onlyIfAbsent = false) => {
      if (!onlyIfAbsent || !recall(memory, key)) remember(memory, key, value);
    },
    [memory],
  );
}
