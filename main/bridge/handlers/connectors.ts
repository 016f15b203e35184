/*
 * Checks the arguments of connector requests and shares the requests between two services.
 * Finishing or cancelling an authorization goes to one service together with the id of the asking
 * window and the id of the attempt. The rest goes to the other service, which is not told the
 * window. Slugs, connection ids and web addresses pass the same checks on both paths.
 */
import { codePoints } from '../../base/values/text.ts';
import type { ConnectorConnection, OpenAuthorization } from '../../library/connectors/connectors.ts';
import {
  boundedString,
  connectorSlug,
  fail,
  flag,
  httpsUrl,
  orNull,
  record,
  trimmed,
  uuid,
} from '../checks/values.ts';
import { type Handlers, handle, handleFrom, type Later, type ServiceOf } from '../handler.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type Connectors = typeof IpcInvoke.connectors;

export interface ConnectorsDeps {
  /**
   * The two operations left out need a window id, which the plain service type has no place for.
   * They are answered by connectorAuthorization instead.
   */
  connectors: Omit<ServiceOf<Connectors>, 'finishAuthorization' | 'cancelAuthorization'>;
  connectorAuthorization: {
    finish: (
      windowId: number,
      attemptId: string,
      slug: string,
      authorization: OpenAuthorization,
    ) => Later<ConnectorConnection>;
    cancel: (windowId: number, attemptId: string) => Later<void>;
  };
}

export function connectorsHandlers({
  connectors,
  connectorAuthorization,
}: ConnectorsDeps): Handlers<Connectors> {
  return {
    finishAuthorization: handleFrom((windowId, attemptId, slug, given) => {
      const authorization = record(given, 'authorization');
      // The expiry may be null, but any other value has to be text that can be read as a time.
      const expiresAt = orNull(expiry)(authorization.expiresAt);
      // The state is set here and not read from the page, so an authorization is handed on as
      // 'connecting' whatever the page claims.
      return connectorAuthorization.finish(windowId, uuid(attemptId), connectorSlug(slug), {
        state: 'connecting',
        connectionId: connectionId(authorization.connectionId),
        authorizationUrl: httpsUrl(authorization.authorizationUrl),
        expiresAt,
      });
    }),
    cancelAuthorization: handleFrom((windowId, attemptId) =>
      connectorAuthorization.cancel(windowId, uuid(attemptId)),
    ),
    catalog: handle(() => connectors.catalog()),
    search: handle((query) => connectors.search(searchText(query))),
    authorize: handle((slug, given) => {
      // The flag is checked before the slug, so when both are bad the error names the request.
      const forceNew = flag(given, 'request');
      return connectors.authorize(connectorSlug(slug), forceNew);
    }),
    reauthorize: handle((slug, id) => connectors.reauthorize(connectorSlug(slug), connectionId(id))),
    status: handle((slug, id) => connectors.status(connectorSlug(slug), connectionId(id))),
    rename: handle((slug, id, label) =>
      connectors.rename(connectorSlug(slug), connectionId(id), boundedString(trimmed(label), 64, 'name')),
    ),
    disconnect: handle((slug, id) => connectors.disconnect(connectorSlug(slug), connectionId(id))),
    logo: handle((url) => connectors.logo(httpsUrl(url))),
  };
}

function connectionId(value: unknown): string {
  return boundedString(value, 200, 'account');
}

function expiry(value: unknown): string {
  const text = boundedString(value, 50, 'expiry');
  // Date.parse gives NaN for text it can't read, such as "soon". Readable text is returned as it
  // came, not rewritten, and a time already past is let through.
  return Number.isNaN(Date.parse(text)) ? fail('expiry') : text;
}

const SEARCH_MIN = 3;
const SEARCH_MAX = 200;

function searchText(value: unknown): string {
  // Spaces around the query are removed before either limit applies, so they can't help a short
  // query reach the minimum.
  const query = boundedString(trimmed(value), SEARCH_MAX, 'search');
  // The minimum counts code points, not UTF-16 units: "ab" is refused and "abc" passes. A letter
  // with one emoji can have a length of 3 and still count as 2.
  return codePoints(query) >= SEARCH_MIN ? query : fail('search');
}
