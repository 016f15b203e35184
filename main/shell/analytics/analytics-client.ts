/**
 * Sends each event by itself and at once, so that little is lost when the application ends. An event that can't
 * be delivered is dropped: nobody waits for it, and no failure reaches a caller.
 */
export interface AnalyticsMessage {
  event: string;
  /** The account. */
  distinctId: string;
  /** The time of arrival counts where there is none. */
  timestamp?: number;
  properties: Record<string, string | number | boolean>;
}

export interface AnalyticsClientOptions {
  key: string;
  endpoint: string;
  fetch: typeof fetch;
}

export interface AnalyticsClient {
  send: (message: AnalyticsMessage) => void;
  /** Resolves when nothing is on its way any more. */
  flush: () => Promise<void>;
}

const SEND_TIMEOUT_MS = 10_000;

export function createAnalyticsClient({ key, endpoint, fetch }: AnalyticsClientOptions): AnalyticsClient {
  const onTheirWay = new Set<Promise<void>>();

  async function deliver({ event, distinctId, timestamp, properties }: AnalyticsMessage): Promise<void> {
    const message = {
      api_key: key,
      event,
      distinct_id: distinctId,
      timestamp: timestamp === undefined ? undefined : new Date(timestamp).toISOString(),
      properties,
      // Where somebody is must not be told from the address that this comes from.
      geoip_disable: true,
    };
    await fetch(new URL('capture', endpoint), {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify(message),
      signal: AbortSignal.timeout(SEND_TIMEOUT_MS),
    }).catch(() => undefined);
  }

  return {
    send(message) {
      const delivery = deliver(message).finally(() => onTheirWay.delete(delivery));
      onTheirWay.add(delivery);
    },
    async flush() {
      await Promise.all(onTheirWay);
    },
  };
}
