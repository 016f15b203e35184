/** A ring lets a computer use it only against its bind key, which the device service gives to the ring's owner. */
import type { RingBinding, RingQuery } from '../../account/back-end/device-service.ts';
import { QuarroApiError } from '../../account/back-end/quarro-api-error.ts';
import type { RingLink, RingLinkDeps } from './ring-link.ts';
import type { RingAuthRefusal, RingEventOf } from './ring-messages.ts';

type AuthRequest = RingEventOf<'ringAuthRequired'>;
export type RingAuthAnswer = { bindKey: string } | { reason: RingAuthRefusal };

export interface RingAuthDeps extends RingLinkDeps {
  authorize: (request: AuthRequest) => Promise<RingAuthAnswer>;
}

const UNAVAILABLE: RingAuthAnswer = { reason: 'auth_unavailable' };

export async function answerRingAuth(
  owner: string,
  { userId, deviceId, sn }: AuthRequest,
  bindStatus: (query: RingQuery) => Promise<RingBinding>,
  log: (line: string) => void,
): Promise<RingAuthAnswer> {
  if (userId !== owner) return { reason: 'bound_other_user' };
  try {
    const { isBinding, bindKey } = await bindStatus({ userId: owner, deviceId, sn });
    if (!isBinding) return { reason: 'server_unbound' };
    return bindKey ? { bindKey } : { reason: 'bound_other_user' };
  } catch (failure) {
    log(`[ring.auth] bind status failed status=${statusOf(failure)}`);
    return UNAVAILABLE;
  }
}

/** All that the log may know of a failure of the device service. */
export function statusOf(failure: unknown): string {
  return failure instanceof QuarroApiError ? failure.shownStatus : 'unknown';
}

/** Passes the answer on to the link that asked, if that is still the one. The key is never logged. */
export async function onAuthRequired(
  deps: RingAuthDeps,
  link: RingLink,
  request: AuthRequest,
): Promise<void> {
  const { send, log, now } = deps;
  const { generation } = request;
  const ignored = whyIgnored(link, deps.allowed(), generation);
  if (ignored) return log(`[ring.auth] request ignored reason=${ignored}`);

  const { operation } = link.state;
  const askedAt = now();
  const answer = await deps.authorize(request).catch(() => UNAVAILABLE);
  const ms = now() - askedAt;
  if (operation !== link.state.operation || !link.isWanted()) {
    log(`[ring.auth] answer discarded ms=${ms}`);
  } else if ('bindKey' in answer) {
    log(`[ring.auth] answered key ms=${ms}`);
    send({ type: 'ring', action: 'auth', generation, bindKey: answer.bindKey });
  } else {
    log(`[ring.auth] answered reject=${answer.reason} ms=${ms}`);
    send({ type: 'ring', action: 'authReject', generation, reason: answer.reason });
  }
}

function whyIgnored({ state }: RingLink, isAllowed: boolean, generation: string): string | undefined {
  if (!state.enabled) return 'disabled';
  if (!isAllowed) return 'not_allowed';
  if (state.sleeping) return 'sleeping';
  if (state.timedOut) return 'timed_out';
  return generation === state.generation ? undefined : 'stale';
}
