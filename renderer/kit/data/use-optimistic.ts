import { useEffect, useEffectEvent, useLayoutEffect, useMemo, useState } from 'react';
import { lateFailures } from './late-failures.ts';
import { createOptimisticChanges, type OnTheWay, type OptimisticChanges } from './optimistic-changes.ts';
import { windowLanes } from './write-lanes.ts';

export interface Optimistic<Value> extends Pick<OptimisticChanges<Value>, 'mutate' | 'dismiss'> {
  /** The confirmed value with every change that is still on its way; absent until there is a confirmed one. */
  shown: Value | undefined;
  problem?: string;
}

/**
 * Shows changes before the core confirms them. A write that fails takes only its own change back.
 *
 *   const read = useSettingRead(SETTING_READS.vocabulary);
 *   const { shown, problem, mutate } = useOptimistic(read.data, read.set);
 */
export function useOptimistic<Value>(
  confirmed: Value | undefined,
  accept: (value: Value) => void,
): Optimistic<Value> {
  const [{ changes, problem }, show] = useState<OnTheWay<Value>>({ changes: [] });
  const acceptNow = useEffectEvent(accept);
  const [writes] = useState(() =>
    createOptimisticChanges<Value>({
      lanes: windowLanes,
      accept: (value) => acceptNow(value),
      show,
      tellLate: lateFailures.tell,
    }),
  );

  useLayoutEffect(() => writes.confirm(confirmed), [writes, confirmed]);
  useEffect(() => {
    writes.open();
    return writes.close;
  }, [writes]);

  const shown = useMemo(
    () =>
      confirmed === undefined
        ? undefined
        : changes.reduce<Value>((value, change) => change(value), confirmed),
    [confirmed, changes],
  );
  return { shown, problem, mutate: writes.mutate, dismiss: writes.dismiss };
}

/** For a value that a parent hands down: the component keeps its own until the parent hands down another. */
export function useOptimisticProp<Value>(value: Value): Optimistic<Value> {
  const [own, setOwn] = useState({ value, given: value });
  if (own.given !== value) setOwn({ value, given: value });
  return useOptimistic(own.value, (next) => setOwn({ value: next, given: value }));
}
