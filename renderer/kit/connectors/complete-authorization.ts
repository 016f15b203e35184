import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { ConnectorConnection, OpenAuthorization } from '../../../main/library/connectors/connectors.ts';

/** Has the core show the app's page in a browser and wait for the connection. The signal closes that window. */
export async function completeConnectorAuthorization(
  { connectors }: Pick<BridgeObject, 'connectors'>,
  slug: string,
  authorization: OpenAuthorization,
  signal: AbortSignal,
): Promise<ConnectorConnection> {
  signal.throwIfAborted();
  const attemptId = crypto.randomUUID();
  const cancel = () =>
    connectors
      .cancelAuthorization(attemptId)
      .catch(() => console.warn('[connectors] Could not cancel the authorization window.'));
  signal.addEventListener('abort', cancel);
  try {
    const connection = await connectors.finishAuthorization(attemptId, slug, authorization);
    signal.throwIfAborted();
    return connection;
  } finally {
    signal.removeEventListener('abort', cancel);
  }
}
