import { useLayoutEffect, useMemo, useRef } from 'react';

type Action = (...args: never[]) => unknown;

/**
 * The same record of the same functions at every drawing, each of which calls the newest one of its name: for handing
 * actions to rows that are not to be drawn again. The record changes only when an action comes or goes.
 */
export function useStableActions<Actions extends { [Name in keyof Actions]: Action | undefined }>(
  actions: Actions,
): Actions;
export function useStableActions(actions: Record<string, Action | undefined>) {
  const newest = useRef(actions);
  useLayoutEffect(() => {
    newest.current = actions;
  });
  const names = Object.keys(actions)
    .filter((name) => actions[name])
    .join(' ');
  return useMemo(() => {
    const calling = (name: string): [string, Action] => [name, (...args) => newest.current[name]?.(...args)];
    return Object.fromEntries(names.split(' ').filter(Boolean).map(calling));
  }, [names]);
}
