/**
 * States that the core holds and that many screens draw. Each can be asked for, and every change of it is told. The
 * page listens before it asks, so that no change falls between.
 */
import { useEffect, useState } from 'react';
import type { Unsubscribe } from '../../../main/bridge/tables/operation.ts';
import { withKnownParts } from '../data/unchanged-parts.ts';

export interface CoreState<Value> {
  get: () => Promise<Value>;
  onChange: (listener: (value: Value) => void) => Unsubscribe;
}

interface Following {
  /** For a state that the user changes here: once a change was told, the first answer may be older. */
  changesWin?: boolean;
}

/** Shows whatever arrives last. What can't be read stays as it was. */
export function followState<Value>(
  { get, onChange }: CoreState<Value>,
  show: (value: Value) => void,
  { changesWin = false }: Following = {},
): Unsubscribe {
  let isFollowed = true;
  let isAwaited = true;
  const unsubscribe = onChange((value) => {
    if (!isFollowed) return;
    if (changesWin) isAwaited = false;
    show(value);
  });
  get().then(
    (value) => {
      if (isFollowed && isAwaited) show(value);
    },
    () => {},
  );
  return () => {
    isFollowed = false;
    unsubscribe();
  };
}

export function useCoreState<Value, First>(
  onChange: CoreState<Value>['onChange'],
  get: CoreState<Value>['get'],
  first: First,
): Value | First {
  const [value, setValue] = useState<Value | First>(first);
  useEffect(
    () => followState({ get, onChange }, (next) => setValue((known) => withKnownParts(known, next))),
    [get, onChange],
  );
  return value;
}
