import { useEffect, useMemo, useState } from 'react';
import type { TranscriptPage, TranscriptTurn } from '../../../main/library/transcript/transcript-turn.ts';
import { useApi } from '../api.tsx';
import { useStore } from '../data/store.ts';
import { createTranscriptPages, joinedTurns } from './transcript-pages.ts';

export interface PagedTranscript {
  turns: readonly TranscriptTurn[];
  hasMore: boolean;
  loading: boolean;
  error?: string;
  /** It has changed, and its new first page is on the way: there is no use in reading on before. */
  outdated: boolean;
  loadMore: () => void;
}

/** A transcript beyond its first page, for as long as the caller shows that session. `earlier` pages back in time. */
export function usePagedTranscript(
  sessionId: string,
  first: TranscriptPage,
  earlier = false,
): PagedTranscript {
  const { library } = useApi();
  const pages = useMemo(
    () => createTranscriptPages((cursor) => library.getTranscriptPage(sessionId, cursor), earlier),
    [library, sessionId, earlier],
  );
  useEffect(() => pages.follow(first), [pages, first]);
  const { further, nextCursor, loading, error, outdated = false } = useStore(pages.paging);

  const [shown, setShown] = useState(() => ({ first, further, turns: first.turns }));
  if (shown.first !== first || shown.further !== further)
    setShown({ first, further, turns: joinedTurns(first, further, shown.turns, earlier) });

  const hasMore = (further.length > 0 ? nextCursor : first.nextCursor) !== undefined;
  return { turns: shown.turns, hasMore, loading, error, outdated, loadMore: pages.loadMore };
}
