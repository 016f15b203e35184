import { useEffect, useReducer, useRef, useState } from 'react';
import type { DictationHistoryRow } from '../../main/dictation/dictation-history.ts';
import { useApi } from '../kit/api.tsx';

const PAGE = 50;

type History =
  { status: 'loading' | 'error' } | { status: 'ready'; rows: DictationHistoryRow[]; next?: string };

/**
 * The past dictations, a page at a time. Any change starts again from the first page, and drops whatever an earlier
 * read still answers.
 */
export function useHistory() {
  const { history } = useApi().dictation;
  const [shown, show] = useState<History>({ status: 'loading' });
  const [changes, readAgain] = useReducer((count: number) => count + 1, 0);
  const newest = useRef(0);

  useEffect(() => history.onChange(readAgain), [history]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: every change is a reason to read again
  useEffect(() => {
    const ticket = ++newest.current;
    const isNewest = () => ticket === newest.current;
    history.list({ limit: PAGE }).then(
      ({ rows, next }) => isNewest() && show({ status: 'ready', rows, next }),
      () => isNewest() && show({ status: 'error' }),
    );
    return () => {
      newest.current++;
    };
  }, [history, changes]);

  function showMore() {
    if (shown.status !== 'ready' || shown.next === undefined) return;
    const ticket = newest.current;
    const { rows, next: cursor } = shown;
    history.list({ limit: PAGE, cursor }).then(
      (page) => {
        if (ticket === newest.current)
          show({ status: 'ready', rows: [...rows, ...page.rows], next: page.next });
      },
      () => {},
    );
  }

  return { shown, changes, readAgain, showMore };
}
