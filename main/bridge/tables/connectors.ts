/*
 * Declares the requests that find connectors, authorize them and manage the connections made.
 * `authorize` and `reauthorize` answer with a link, and the attempt is then closed by
 * `finishAuthorization`, which answers with the connection, or by `cancelAuthorization`.
 * Afterwards a connection is addressed by its slug and connection id together.
 */
import type {
  AuthorizationLink,
  ConnectorCatalog,
  ConnectorConnection,
  ConnectorSearchResult,
  OpenAuthorization,
} from '../../library/connectors/connectors.ts';
import { request } from './operation.ts';

/**
 * Shared by `status` and `disconnect`. Its two parameters are the reason why both say 2, so a
 * third one here would mean changing both numbers.
 */
type Change = (slug: string, connectionId: string) => ConnectorConnection;

/**
 * `finishAuthorization` leaves `state` out of the authorization type, so a caller passes the other
 * fields and the attempt id as an argument of its own. `authorize` takes `forceNew` where
 * `reauthorize` takes the id of an existing connection. `logo` may answer null, so a page needs
 * something to show in place of the picture.
 */
export const connectors = {
  finishAuthorization:
    request<
      (
        attemptId: string,
        slug: string,
        authorization: Omit<OpenAuthorization, 'state'>,
      ) => ConnectorConnection
    >(3),
  cancelAuthorization: request<(attemptId: string) => void>(1),
  catalog: request<() => ConnectorCatalog>(0),
  search: request<(query: string) => ConnectorSearchResult>(1),
  authorize: request<(slug: string, forceNew: boolean) => AuthorizationLink>(2),
  reauthorize: request<(slug: string, connectionId: string) => AuthorizationLink>(2),
  status: request<Change>(2),
  rename: request<(slug: string, connectionId: string, label: string) => ConnectorConnection>(3),
  disconnect: request<Change>(2),
  /** The picture as a data address. */
  logo: request<(url: string) => string | null>(1),
};
