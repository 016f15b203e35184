/** Other services that the product's AI may use in the user's name. */
import type { StoredRecord } from '../../base/values/stored-values.ts';
import type { AuthorizationLink, ConnectorAccount } from '../../library/connectors/connectors.ts';
import { get, given, post, whole } from './operation.ts';

/**
 * The shape is declared, not checked: status, rename and disconnect pass the answer through as it
 * came. Each gives the connection as it is after the call, so a caller can replace the one it
 * holds.
 */
export interface ConnectionRecord extends StoredRecord {
  state: string;
  accounts?: ConnectorAccount[];
}

export interface ConnectorRecord extends StoredRecord {
  slug: string;
  name: string;
  logoUrl?: string;
  categories?: string[];
  connection: ConnectionRecord;
}

/**
 * One page of the list. A nextCursor is what the next ConnectorSearch carries as its cursor;
 * popular and sections may be missing, so a reader needs a fallback for both.
 */
export interface ConnectorPage {
  connectors: ConnectorRecord[];
  popular?: ConnectorRecord[];
  sections?: { id: string; name: string; connectors: ConnectorRecord[] }[];
  nextCursor?: string;
  totalItems: number;
}

/**
 * Empty fields are not sent: { search: '', limit: 20 } becomes just limit=20. The limit skips that
 * filter and is turned into text, so even 0 would go out, as "0".
 */
export interface ConnectorSearch {
  search?: string;
  cursor?: string;
  limit: number;
}

/**
 * No row here turns a failure into a result, so every failed request rejects. The slug is encoded
 * into the path, and one that is empty, "." or ".." throws before anything is sent. A forceNew of
 * false is left out of the query, not sent as "false".
 */
export const connectors = {
  listConnectors: get(
    '/agents/connectors',
    ({ search, cursor, limit }: ConnectorSearch) => ({
      query: { limit: String(limit), ...given({ search, cursor }) },
    }),
    whole<ConnectorPage>,
  ),
  authorizeConnector: post(
    '/agents/connectors/{slug}/authorize',
    (slug: string, forceNew?: boolean) => ({
      path: { slug },
      query: given({ forceNew: forceNew && 'true' }),
    }),
    whole<AuthorizationLink>,
  ),
  reauthorizeConnector: post(
    '/agents/connectors/{slug}/reauthorize',
    (slug: string, connectionId: string) => ({ path: { slug }, body: { connectionId } }),
    whole<AuthorizationLink>,
  ),
  connectorStatus: post(
    '/agents/connectors/{slug}/status',
    (slug: string, connectionId: string) => ({ path: { slug }, body: { connectionId } }),
    whole<ConnectionRecord>,
  ),
  renameConnector: post(
    '/agents/connectors/{slug}/rename',
    (slug: string, connectionId: string, label: string) => ({
      path: { slug },
      body: { connectionId, label },
    }),
    whole<ConnectionRecord>,
  ),
  disconnectConnector: post(
    '/agents/connectors/{slug}/disconnect',
    (slug: string, connectionId: string) => ({ path: { slug }, body: { connectionId } }),
    whole<ConnectionRecord>,
  ),
};
