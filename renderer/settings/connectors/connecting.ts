/** Connecting an account of another app: the user agrees to it in a browser window. One at a time. */
import { instantOf } from '../../../main/base/values/instants.ts';
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type {
  AuthorizationLink,
  ConnectorAccount,
  ConnectorConnection,
  ConnectorEntry,
} from '../../../main/library/connectors/connectors.ts';
import { completeConnectorAuthorization } from '../../kit/connectors/complete-authorization.ts';
import { createStore } from '../../kit/data/store.ts';
import type { ConnectorProblem } from './problem-words.ts';

type Api = Pick<BridgeObject, 'connectors'>;
type Apply = (slug: string, accountId: string, connection: ConnectorConnection) => void;

export interface ConnectingState {
  /** The slug of the app that is being connected. */
  busy?: string;
  problem?: ConnectorProblem;
}

export function createConnecting(api: Api, apply: Apply) {
  const state = createStore<ConnectingState>({});
  let attempt: AbortController | undefined;

  /** Connects an account; without one a new one is added. */
  async function connect(entry: ConnectorEntry, account?: ConnectorAccount) {
    // While an attempt is under way, a further call does nothing, whichever app it is for.
    if (attempt) return;
    const own = new AbortController();
    attempt = own;
    state.set({ busy: entry.slug });
    // A refused call, a missing link and an abort all arrive here as a rejection and become
    // 'auth-error', so callers needn't catch anything.
    const problem = await authorize(entry, account, own.signal).catch(() => 'auth-error' as const);
    attempt = undefined;
    // After leave, the rejection comes from the user's own choice and isn't reported as a problem.
    // Otherwise the new state replaces the old one, which also drops busy.
    if (!own.signal.aborted) state.set({ problem });
  }

  async function authorize(
    entry: ConnectorEntry,
    account: ConnectorAccount | undefined,
    signal: AbortSignal,
  ): Promise<ConnectorProblem | undefined> {
    const { slug } = entry;
    const hasConnected = entry.connection.accounts.some((each) => each.state === 'connected');
    const link = await (account
      ? api.connectors.reauthorize(slug, account.id)
      : api.connectors.authorize(slug, hasConnected));
    // The user may have left while the link was being fetched; this stops before the authorization
    // is taken further.
    signal.throwIfAborted();
    const connection = await confirmed(api, slug, link, signal);
    // Applied before the state is judged, so the catalog also learns of a connection that ends as
    // 'auth-incomplete'.
    apply(slug, link.connectionId, connection);
    return connection.state === 'connected' ? undefined : 'auth-incomplete';
  }

  return {
    state,
    connect,
    /** Closes the browser window of an attempt under way. */
    leave: () => attempt?.abort(),
  };
}

function confirmed(
  api: Api,
  slug: string,
  { state, connectionId, authorizationUrl, expiresAt }: AuthorizationLink,
  signal: AbortSignal,
): Promise<ConnectorConnection> {
  // Must come before the link is checked: an account that is connected already may have an empty
  // authorizationUrl.
  if (state === 'connected') return api.connectors.status(slug, connectionId);
  // A null expiry never runs out. A time that instantOf gives no value for counts as 0, and so as
  // expired.
  const isExpired = expiresAt !== null && (instantOf(expiresAt) ?? 0) <= Date.now();
  if (!authorizationUrl || isExpired) throw new Error('There is no link that can be opened.');
  const open = { state: 'connecting', connectionId, authorizationUrl, expiresAt } as const;
  return completeConnectorAuthorization(api, slug, open, signal);
}
