/** The back end's pages of connectors, put together as the pages show them. */
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import type { ConnectionRecord, ConnectorRecord } from '../../account/back-end/connectors.ts';
import { isRecord, recordOf } from '../../base/values/stored-values.ts';
import type {
  ConnectorCatalog,
  ConnectorConnection,
  ConnectorEntry,
  ConnectorSearchResult,
} from './connectors.ts';

const PAGE_SIZE = 100;
const MAX_PAGES = 20;
const SEARCH_PAGE = 30;
/** The service through which all others are reached. */
const HIDDEN_SLUGS = ['composio'];

type Listing = Pick<QuarroApi, 'listConnectors'>;

export async function readCatalog(api: Listing): Promise<ConnectorCatalog> {
  const first = await api.listConnectors({ limit: PAGE_SIZE });
  const popular = shown(first.popular);
  const sections = (first.sections ?? []).map(({ id, name, connectors }) => ({
    id,
    name,
    entries: shown(connectors),
  }));

  // An entry that comes again replaces the earlier one in its place.
  const bySlug = new Map<string, ConnectorEntry>();
  for (const entry of [...popular, ...sections.flatMap(({ entries }) => entries)]) {
    if (!bySlug.has(entry.slug)) bySlug.set(entry.slug, entry);
  }
  let page = first;
  let cursor: string | undefined;
  for (let count = 1; ; count += 1) {
    for (const entry of shown(page.connectors)) bySlug.set(entry.slug, entry);
    if (!page.nextCursor || page.nextCursor === cursor || count === MAX_PAGES) break;
    cursor = page.nextCursor;
    page = await api.listConnectors({ limit: PAGE_SIZE, cursor });
  }

  return {
    connectors: [...bySlug.values()],
    popular: popular.map(({ slug }) => slug),
    sections: sections.map(({ id, name, entries }) => ({ id, name, slugs: entries.map(({ slug }) => slug) })),
  };
}

export async function searchCatalog(api: Listing, query: string): Promise<ConnectorSearchResult> {
  const found = await api.listConnectors({ search: query.trim(), limit: SEARCH_PAGE });
  const connectors = shown(found.connectors);
  const hidden = found.connectors.length - connectors.length;
  return { connectors, totalItems: Math.max(0, found.totalItems - hidden) };
}

/** The catalog without hidden entries, and without a damaged one, which must not cost the others. */
function shown(records: readonly ConnectorRecord[] = []): ConnectorEntry[] {
  return records
    .filter((record) => isRecord(recordOf(record).connection) && !HIDDEN_SLUGS.includes(record.slug))
    .map((record) => ({
      ...record,
      logoUrl: record.logoUrl ?? '',
      categories: record.categories ?? [],
      connection: connectionOf(record.connection),
    }));
}

export function connectionOf({ state, accounts }: ConnectionRecord): ConnectorConnection {
  return { state, accounts: accounts ?? [] };
}
