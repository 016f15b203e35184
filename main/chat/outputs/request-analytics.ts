/** Reports the messages to the product AI and how they ended, each for the account that sent it. */
import type { Analytics } from '../../shell/analytics/analytics.ts';
import type { NorivaChatDeps } from '../noriva-chat.ts';
import type { RequestEnd } from '../replies/live-turns.ts';

const MAX_REQUESTS = 1000;

interface RequestAnalyticsDeps {
  analytics: Pick<Analytics, 'capture'>;
  accountId: () => Promise<string | undefined>;
  generation: () => number;
}

export interface RequestAnalytics extends Pick<NorivaChatDeps, 'onSent' | 'onFailure' | 'onResponse'> {
  /** Another sign-in is the current one. */
  clear: () => void;
}

export function createRequestAnalytics({
  analytics,
  accountId,
  generation,
}: RequestAnalyticsDeps): RequestAnalytics {
  /** Whose each request is, oldest first. */
  const localRequests = new Map<string, Promise<string | undefined>>();

  async function ownerNow(): Promise<string | undefined> {
    const begun = generation();
    const account = await accountId().catch(() => undefined);
    return generation() === begun ? account : undefined;
  }

  function whenOwned({ requestId, generation: begun }: RequestEnd, capture: (owner: string) => void): void {
    void localRequests.get(requestId)?.then((owner) => owner && generation() === begun && capture(owner));
  }

  return {
    onSent({ entryPoint, isReply, ...sent }) {
      const owner = ownerNow();
      localRequests.set(sent.requestId, owner);
      const [oldest] = localRequests.keys();
      if (oldest !== undefined && localRequests.size > MAX_REQUESTS) localRequests.delete(oldest);
      const properties = { ...sent, entry_point: entryPoint, is_reply: isReply || undefined };
      void owner.then((account) => analytics.capture('send_chat_with_ai', properties, account));
    },
    onFailure(failure) {
      whenOwned(failure, (owner) => analytics.capture('noriva_ai.request_failed', failure, owner));
    },
    onResponse(response) {
      const properties = { ...response, response_kind: 'text' };
      whenOwned(response, (owner) => analytics.capture('noriva_ai.response_received', properties, owner));
      localRequests.delete(response.requestId);
    },
    clear: () => localRequests.clear(),
  };
}
