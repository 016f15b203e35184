import { useEffect, useState } from 'react';
import { codePoints } from '../../../main/base/values/text.ts';
import type { ConnectorSearchResult } from '../../../main/library/connectors/connectors.ts';
import { useApi } from '../../kit/api.tsx';

/** Fewer letters name no app. */
const SEARCH_MIN = 3;
const SEARCH_DEBOUNCE_MS = 300;

export function isSearch(query: string): boolean {
  return codePoints(query) >= SEARCH_MIN;
}

export type ConnectorSearch = { query: string; result?: ConnectorSearchResult };

/** What the back end found for this very query: without a result it failed. Nothing until it has answered. */
export function useConnectorSearch(query: string): ConnectorSearch | undefined {
  const { search } = useApi().connectors;
  const [found, setFound] = useState<ConnectorSearch>();

  useEffect(() => {
    if (!isSearch(query)) return;
    let isWanted = true;
    const show = (result?: ConnectorSearchResult) => {
      if (isWanted) setFound({ query, result });
    };
    const start = setTimeout(() => search(query).then(show, () => show()), SEARCH_DEBOUNCE_MS);
    return () => {
      isWanted = false;
      clearTimeout(start);
    };
  }, [query, search]);

  return found?.query === query ? found : undefined;
}
