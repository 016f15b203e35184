/** The accounts of other apps in which the product AI may act, and what a change to one makes of the catalog. */
import type {
  ConnectorAccount,
  ConnectorCatalog,
  ConnectorConnection,
  ConnectorEntry,
} from '../../../main/library/connectors/connectors.ts';
import { language } from '../../kit/translator.ts';

export interface AccountRow {
  entry: ConnectorEntry;
  account: ConnectorAccount;
}

/** An account that the user hasn't named goes by its app. */
export function accountName({ slug, name }: ConnectorEntry, { label }: ConnectorAccount): string {
  return label.trim() === '' || label.toLowerCase() === slug.toLowerCase() ? name : label;
}

/** An app's accounts, without one that is still being connected. */
export function listedAccounts({ connection }: ConnectorEntry): ConnectorAccount[] {
  return connection.accounts.filter(({ state }) => state !== 'connecting');
}

const inOrder = new Intl.Collator(language);

export function accountRows({ connectors }: ConnectorCatalog): AccountRow[] {
  return connectors
    .flatMap((entry) => listedAccounts(entry).map((account) => ({ entry, account })))
    .sort(
      (one, other) =>
        inOrder.compare(one.entry.name, other.entry.name) ||
        inOrder.compare(accountName(one.entry, one.account), accountName(other.entry, other.account)),
    );
}

/** Whether another account of the app goes by this name. */
export function isNameTaken(entry: ConnectorEntry, account: ConnectorAccount, name: string): boolean {
  return listedAccounts(entry).some(
    (other) => other.id !== account.id && accountName(entry, other).toLowerCase() === name.toLowerCase(),
  );
}

/** The catalog with other accounts of one app, whose state follows from them. */
export function withAccounts(
  catalog: ConnectorCatalog,
  slug: string,
  change: (accounts: ConnectorAccount[]) => ConnectorAccount[],
): ConnectorCatalog {
  return {
    ...catalog,
    connectors: catalog.connectors.map((entry) => {
      if (entry.slug !== slug) return entry;
      const accounts = change(entry.connection.accounts);
      return { ...entry, connection: { state: stateOf(accounts, entry.connection.state), accounts } };
    }),
  };
}

/** An account that waits to be connected again doesn't make its app work. */
function stateOf(accounts: readonly ConnectorAccount[], before: string): string {
  if (accounts.length === 0) return 'not_connected';
  const has = (wanted: string) => accounts.some(({ state }) => state === wanted);
  return ['connected', 'reconnect_required'].find(has) ?? before;
}

/**
 * Takes the back end's answer about one account, and only about that one: what was changed in others meanwhile stays.
 * An account that the answer doesn't hold is gone, unless it was only asked to be connected.
 */
export function withAnswer(
  catalog: ConnectorCatalog,
  { slug, accountId }: { slug: string; accountId: string },
  answer: ConnectorConnection,
  ifAbsent: 'remove' | 'keep',
): ConnectorCatalog {
  const answered = answer.accounts.find(({ id }) => id === accountId);
  return withAccounts(catalog, slug, (accounts) => {
    if (!answered) return ifAbsent === 'keep' ? accounts : accounts.filter(({ id }) => id !== accountId);
    const isHeld = accounts.some(({ id }) => id === accountId);
    return isHeld
      ? accounts.map((account) => (account.id === accountId ? answered : account))
      : [...accounts, answered];
  });
}
