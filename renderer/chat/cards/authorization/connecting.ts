/** Connecting an app that the product AI needs, and then telling it to go on. */
import { instantOf } from '../../../../main/base/values/instants.ts';
import type { BridgeObject } from '../../../../main/bridge/tables/bridge-object.ts';
import {
  type HeldAuthorization,
  type HeldResume,
  NO_LONGER_PENDING,
} from '../../../../main/chat/chat-send.ts';
import type { AuthorizationCard } from '../../../../main/conversation/cards/authorization-card.ts';
import { completeConnectorAuthorization } from '../../../kit/connectors/complete-authorization.ts';
import { failureText } from '../../../kit/data/failure-text.ts';
import { createStore } from '../../../kit/data/store.ts';
import { createResumeWatch } from '../resume-watch.ts';

type Api = Pick<BridgeObject, 'auth' | 'chat' | 'connectors'>;

export interface ConnectingState {
  phase: 'idle' | 'connecting' | 'connected';
  /** The stage at which the last attempt failed. */
  problem?: 'connect' | 'resume';
  /** The message that lets the turn go on: as this card followed it, and as the chat was last read. */
  own?: HeldResume;
  read?: HeldResume;
  /** The card is folded away for now. */
  later?: boolean;
}

export type ConnectStanding = 'connected' | 'waiting' | 'connecting' | 'failed' | 'idle';

export function standingOf(
  state: ConnectingState,
  { status }: Pick<AuthorizationCard, 'status'>,
): ConnectStanding {
  const held = heldOf(state);
  if (status === 'connected' || state.phase === 'connected') return 'connected';
  if (held && !held.failed) return 'waiting';
  if (state.phase === 'connecting') return 'connecting';
  return state.problem || held ? 'failed' : 'idle';
}

export function createConnecting(api: Api, sessionId: string, { resume }: Pick<HeldAuthorization, 'resume'>) {
  const state = createStore<ConnectingState>({ phase: 'idle', own: resume });
  const change = (changed: Partial<ConnectingState>) => state.set({ ...state.get(), ...changed });
  let busy = false;
  /** A message that the outbox has given up, which an old read of the chat may still name. */
  let gone: string | undefined;

  const watch = createResumeWatch(api, sessionId, (turn) => {
    if (turn.taskId !== heldOf(state.get())?.taskId) return;
    change(turn.failed ? { phase: 'idle', own: turn, problem: 'resume' } : { phase: 'connected' });
  });

  async function connect(card: AuthorizationCard) {
    const life = watch.life();
    const standing = standingOf(state.get(), card);
    if (busy || life.aborted || standing === 'connected' || standing === 'waiting') return;
    const held = heldOf(state.get());
    busy = true;
    change({ phase: 'connecting', problem: undefined });
    const outcome = await (held ? sendAgain(held) : attempt(card, life));
    busy = false;
    if (!life.aborted)
      change({ phase: state.get().phase === 'connected' ? 'connected' : 'idle', ...outcome });
  }

  async function attempt(card: AuthorizationCard, life: AbortSignal): Promise<Partial<ConnectingState>> {
    const connectionId = await confirmedConnection(api, card, life).catch(() => undefined);
    if (!connectionId || life.aborted) return { problem: 'connect' };
    try {
      const sent = await watch.handOver(() =>
        api.chat.resumeAuthorization(sessionId, {
          kind: 'authorization_resume',
          authorizationType: 'oauth',
          eventId: card.eventId,
          app: card.app,
          status: 'connected',
          connectionId,
        }),
      );
      if (!sent?.failed && !sent?.waits) return { phase: 'connected' };
      return {
        own: { taskId: sent.taskId, failed: sent.failed },
        problem: sent.failed ? 'resume' : undefined,
      };
    } catch {
      return { problem: 'resume' };
    }
  }

  async function sendAgain({ taskId }: HeldResume): Promise<Partial<ConnectingState>> {
    change({ own: { taskId, failed: false } });
    try {
      await api.chat.retry(taskId);
      return {};
    } catch (error) {
      if (failureText(error) !== NO_LONGER_PENDING)
        return { problem: 'resume', own: { taskId, failed: true } };
      // A message that the service refused can never go again. The next press makes a new one.
      gone = taskId;
      return { problem: 'resume', own: undefined, read: undefined };
    }
  }

  /** What a later read of the chat says this computer holds. */
  function hold(named: HeldResume | undefined) {
    if (watch.life().aborted) return;
    const read = named?.taskId === gone ? undefined : named;
    change(read?.failed ? { read, own: read, problem: 'resume' } : { read });
  }

  return { state, start: watch.start, connect, hold, putOff: (later: boolean) => change({ later }) };
}

function heldOf({ own, read }: ConnectingState): HeldResume | undefined {
  return own ?? read;
}

/** The id of a connection that stands. The user is sent to the browser only where none does. */
async function confirmedConnection(
  api: Api,
  card: AuthorizationCard,
  life: AbortSignal,
): Promise<string | undefined> {
  const { app } = card;
  async function stateOf(connectionId: string) {
    const { state } = await api.connectors.status(app, connectionId);
    life.throwIfAborted();
    return state;
  }

  async function inBrowser(
    connectionId: string,
    authorizationUrl: string | undefined,
    expiresAt: string | null,
  ) {
    if (!connectionId || !authorizationUrl) return undefined;
    const open = { state: 'connecting', connectionId, authorizationUrl, expiresAt } as const;
    const { state } = await completeConnectorAuthorization(api, app, open, life);
    return state === 'connected' ? connectionId : undefined;
  }

  if (card.connectionId) {
    const state = await stateOf(card.connectionId);
    if (state === 'connected') return card.connectionId;
    const isLinkGood = state !== 'reconnect_required' && (instantOf(card.expiresAt) ?? 0) > Date.now();
    if (isLinkGood) return inBrowser(card.connectionId, card.authUrl, card.expiresAt ?? null);
  }
  const link = await api.connectors.authorize(app, card.forceNew === true);
  life.throwIfAborted();
  if (link.state === 'connected' && (await stateOf(link.connectionId)) === 'connected')
    return link.connectionId;
  return inBrowser(link.connectionId, link.authorizationUrl, link.expiresAt);
}
