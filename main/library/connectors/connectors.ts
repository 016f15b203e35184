/** Other applications in which the product AI may act for the user. */
export interface ConnectorCatalog {
  connectors: ConnectorEntry[];
  /** Slugs. */
  popular: string[];
  sections: { id: string; name: string; slugs: string[] }[];
}

export interface ConnectorEntry {
  slug: string;
  name: string;
  /** Empty when it has none. */
  logoUrl: string;
  appUrl?: string;
  categories: string[];
  /** It works without an account. */
  noAuth?: boolean;
  connection: ConnectorConnection;
}

export interface ConnectorConnection {
  /** "connected", "not_connected", "reconnect_required", "connecting", or a later word of the back end. */
  state: string;
  accounts: ConnectorAccount[];
}

export interface ConnectorAccount {
  id: string;
  label: string;
  state: string;
}

export interface ConnectorSearchResult {
  connectors: ConnectorEntry[];
  /** How many match in all. */
  totalItems: number;
}

export interface AuthorizationLink {
  /** "connected" when there is nothing left to agree to. */
  state: string;
  connectionId: string;
  authorizationUrl?: string;
  expiresAt: string | null;
}

/** An authorization that the user still has to give, in the browser. */
export interface OpenAuthorization {
  state: 'connecting';
  connectionId: string;
  authorizationUrl: string;
  expiresAt: string | null;
}

/** Where the local cache holds the catalog, for the core and the pages alike. */
export const CONNECTORS_CACHE_KEY = 'noriva-ai:connectors';

export function logoKey(address: string): string {
  return `logo:${address}`;
}
