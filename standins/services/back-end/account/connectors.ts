/** Other services that the product's AI may use in the user's name, and the pages on which the user agrees to it. */
import { randomUUID } from 'node:crypto';
import type { ConnectorRecord } from '../../../../main/account/back-end/connectors.ts';
import type {
  AuthorizationLink,
  ConnectorAccount,
  ConnectorConnection,
} from '../../../../main/library/connectors/connectors.ts';
import { Refusal } from '../../server/router.ts';
import type { Asked, Routes } from '../call.ts';
import { CONNECTORS, type ConnectorOffer, SECTIONS } from './connector-catalog.ts';

/** Where the user agrees, and where the pictures are. */
export const CONNECT_PAGES = 'https://connect.noriva.example';

/**
 * Ten minutes, which only go into the expiresAt of a link.
 */
const LINK_MS = 10 * 60 * 1000;

/** The accounts that are connected, by the slug of their service. */
export type Connections = Record<string, ConnectorAccount[]>;

export const connectorsRoutes = {
  'GET /agents/connectors': (call) => {
    const { search = '', cursor = '0', limit } = call.query;
    const found = CONNECTORS.filter(({ name }) => name.toLowerCase().includes(search.toLowerCase()));
    // Query values are text, so without Number '10' and '10' would join to '1010'. With a limit of
    // 10, the 24 offers come as places 0 to 9, 10 to 19 and 20 to 23, and the last page has no
    // nextCursor.
    const [from, until] = [Number(cursor), Number(cursor) + Number(limit)];
    const entryOf = (offer: ConnectorOffer) => entry(call, offer);
    // The popular offers and the sections come from the whole catalogue, not from the page, so
    // they are sent once, with the first page of a list without a search.
    const isFirst = from === 0 && !search;
    return {
      connectors: found.slice(from, until).map(entryOf),
      totalItems: found.length,
      ...(until < found.length && { nextCursor: String(until) }),
      ...(isFirst && {
        popular: CONNECTORS.filter(({ isPopular }) => isPopular).map(entryOf),
        sections: SECTIONS.map(({ id, name }) => ({
          id,
          name,
          connectors: CONNECTORS.filter(({ category }) => category === name).map(entryOf),
        })),
      }),
    };
  },

  'POST /agents/connectors/{slug}/authorize': (call): AuthorizationLink => {
    const accounts = accountsOf(call, call.path.slug);
    const connected = accounts.find(({ state }) => state === 'connected');
    // It is enough that forceNew is present, whatever its value. An account that is still
    // connecting doesn't count, so asking again begins another connection.
    if (connected && !('forceNew' in call.query)) {
      return { state: 'connected', connectionId: connected.id, expiresAt: null };
    }
    return beginConnection(call, call.path.slug);
  },
  'POST /agents/connectors/{slug}/reauthorize': (call) => {
    // The connection keeps its id and label and only goes back to connecting. An unknown id is
    // refused before any link is made.
    const { id } = changeAccount(call, call.path.slug, call.body.connectionId, { state: 'connecting' });
    return linkTo(call, call.path.slug, id);
  },
  /** Of the one connection that is asked about: another account of the service may be connected already. */
  'POST /agents/connectors/{slug}/status': (call) => {
    const connection = connectionOf(call, call.path.slug);
    const account = connection.accounts.find(({ id }) => id === call.body.connectionId);
    // An id that isn't listed, as after disconnecting, is answered with not_connected and not with
    // an error.
    return { ...connection, state: account?.state ?? 'not_connected' };
  },
  'POST /agents/connectors/{slug}/rename': (call) => {
    const { slug } = call.path;
    const { connectionId, label } = call.body;
    // The connection itself is left out, so that giving it the label it already has is no
    // conflict.
    const isTaken = accountsOf(call, slug).some(
      (other) => other.id !== connectionId && other.label === label,
    );
    if (isTaken) throw new Refusal(409, 'label_taken');
    changeAccount(call, slug, connectionId, { label });
    return connectionOf(call, slug);
  },
  'POST /agents/connectors/{slug}/disconnect': (call) => {
    const { slug } = call.path;
    // An unknown id leaves the list as it was, so disconnecting twice does no harm.
    call.account.connections[slug] = accountsOf(call, slug).filter(({ id }) => id !== call.body.connectionId);
    return connectionOf(call, slug);
  },
} satisfies Partial<Routes>;

/**
 * The new account is stored before the user has agreed, so its status can be asked for while the
 * page is open.
 */
export function beginConnection(asked: Asked, slug: string) {
  const id = randomUUID();
  accountsOf(asked, slug).push({ id, label: '', state: 'connecting' });
  return linkTo(asked, slug, id);
}

function entry(call: Asked, { slug, name, category }: ConnectorOffer): ConnectorRecord {
  return {
    slug,
    name,
    logoUrl: `${CONNECT_PAGES}/logos/${slug}`,
    categories: [category],
    connection: connectionOf(call, slug),
  };
}

function connectionOf(call: Asked, slug: string) {
  const accounts = accountsOf(call, slug);
  const states = ['connected', 'connecting', 'reconnect_required'];
  // The order of the states is their rank: one connected account makes the whole service
  // connected, even if another has to be reconnected.
  const state = states.find((each) => accounts.some((account) => account.state === each)) ?? 'not_connected';
  const connection: ConnectorConnection = { state, accounts };
  // The accounts are copied, so that changing an answer can't change the stored records.
  return { ...connection, accounts: accounts.map((account) => ({ ...account })) };
}

/**
 * Returns the stored list itself, which callers push to, and makes an empty one on first use. A
 * slug outside the catalogue is refused first, so no list is ever made for it.
 */
function accountsOf({ account }: Asked, slug: string): ConnectorAccount[] {
  if (!CONNECTORS.some((offer) => offer.slug === slug)) throw new Refusal(404, 'connector_not_found');
  account.connections[slug] ??= [];
  return account.connections[slug];
}

function changeAccount(
  call: Asked,
  slug: string,
  id: string,
  changes: Partial<ConnectorAccount>,
): ConnectorAccount {
  const account = accountsOf(call, slug).find((each) => each.id === id);
  if (!account) throw new Refusal(404, 'connection_not_found');
  // Changes the stored account in place, which is why no caller has to save it.
  return Object.assign(account, changes);
}

function linkTo({ person, now }: Asked, slug: string, id: string): AuthorizationLink {
  return {
    state: 'connecting',
    connectionId: id,
    authorizationUrl: `${CONNECT_PAGES}/${slug}/${person.id}/${id}`,
    expiresAt: new Date(now + LINK_MS).toISOString(),
  };
}
