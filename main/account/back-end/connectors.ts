/** Other services that the product's AI may use in the user's name. */
import type { StoredRecord } from '../../conversation/values/stored-values.ts';
import { get, given, post, whole } from './operation.ts';

export interface ConnectorConnection extends StoredRecord {
  state: string;
  accounts?: StoredRecord[];
}

export interface ConnectorRecord extends StoredRecord {
  slug: string;
  name: string;
  logoUrl?: string;
  categories?: string[];
  connection: ConnectorConnection;
}

export interface ConnectorPage {
  connectors: ConnectorRecord[];
  popular?: ConnectorRecord[];
  sections?: { id: string; name: string; connectors: ConnectorRecord[] }[];
  nextCursor?: string;
  totalItems: number;
}

export interface ConnectorAuthorization {
  state: string;
  connectionId: string;
  /** The page on which the user agrees; none when nothing is left to agree to. */
  authorizationUrl?: string;
  expiresAt: string | null;
}

export interface ConnectorSearch {
  search?: string;
  cursor?: string;
  limit: number;
}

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
    whole<ConnectorAuthorization>,
  ),
  reauthorizeConnector: post(
    '/agents/connectors/{slug}/reauthorize',
    (slug: string, connectionId: string) => ({ path: { slug }, body: { connectionId } }),
    whole<ConnectorAuthorization>,
  ),
  connectorStatus: post(
    '/agents/connectors/{slug}/status',
    (slug: string, connectionId: string) => ({ path: { slug }, body: { connectionId } }),
    whole<ConnectorConnection>,
  ),
  renameConnector: post(
    '/agents/connectors/{slug}/rename',
    (slug: string, connectionId: string, label: string) => ({
      path: { slug },
      body: { connectionId, label },
    }),
    whole<ConnectorConnection>,
  ),
  disconnectConnector: post(
    '/agents/connectors/{slug}/disconnect',
    (slug: string, connectionId: string) => ({ path: { slug }, body: { connectionId } }),
    whole<ConnectorConnection>,
  ),
};
