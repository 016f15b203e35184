import { useEffect, useMemo, useState } from 'react';
import type { SearchHit } from '../../../main/library/records/search-hit.ts';
import { useApi } from '../../kit/api.tsx';
import { useFileList, useRecordings, useTodoRows } from '../../kit/data/library-lists.ts';
import { type PlusEntries, plusEntries } from './plus-entries.ts';

const SEARCH_DELAY_MS = 150;
const NO_HITS: readonly SearchHit[] = [];

/** A list that is not there yet, or failed, counts as empty. */
export function usePlusEntries(offersTodos: boolean): PlusEntries {
  const todos = useTodoRows(offersTodos);
  const sessions = useRecordings();
  const files = useFileList();
  return useMemo(
    () =>
      plusEntries(
        todos.data?.filter(({ state }) => state === 'open'),
        sessions.data,
        files.data,
      ),
    [todos.data, sessions.data, files.data],
  );
}

/** What the library finds by content, once typing pauses. */
export function useContentHits(needle: string): readonly SearchHit[] {
  const { library } = useApi();
  const [answer, setAnswer] = useState({ needle: '', hits: NO_HITS });

  useEffect(() => {
    if (needle === '') return;
    let isCurrent = true;
    const timer = setTimeout(async () => {
      // The titles that match still show.
      const hits = await library.search(needle).catch(() => NO_HITS);
      if (isCurrent) setAnswer({ needle, hits });
    }, SEARCH_DELAY_MS);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [library, needle]);

  return answer.needle === needle ? answer.hits : NO_HITS;
}
