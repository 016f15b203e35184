/*
 * Reads the connector catalog and changes it ahead of the back end's answer. Each change goes
 * through the same mutate: change alters the catalog that is shown, send asks the back end, and
 * settle works the answer in. Renaming and disconnecting send requests, while applyConnection only
 * brings in a connection that is already known.
 */
import type {
  ConnectorAccount,
  ConnectorCatalog,
  ConnectorConnection,
  ConnectorEntry,
} from '../../../main/library/connectors/connectors.ts';
import { useApi } from '../../kit/api.tsx';
import { SETTING_READS } from '../../kit/data/setting-reads.ts';
import { useSettingRead } from '../../kit/data/use-cached.ts';
import { useOptimistic } from '../../kit/data/use-optimistic.ts';
import { t } from '../../kit/translator.ts';
import { withAccounts, withAnswer } from './connector-accounts.ts';
import { problemWords } from './problem-words.ts';

export interface HeldCatalog {
  /** With every change that is still on its way. */
  catalog?: ConnectorCatalog;
  failed: boolean;
  reload: () => void;
  /** Why the newest change that failed did so. */
  problem?: string;
  /** It is about an account that the user now turns away from. */
  dismissProblem: () => void;
  /** Takes what the back end says of an account that was just connected. */
  applyConnection: (slug: string, accountId: string, connection: ConnectorConnection) => void;
  rename: (entry: ConnectorEntry, account: ConnectorAccount, label: string) => void;
  disconnect: (entry: ConnectorEntry, account: ConnectorAccount) => void;
}

export function useConnectorCatalog(): HeldCatalog {
  const { connectors } = useApi();
  const { data, status, set, reload } = useSettingRead(SETTING_READS.connectors);
  const { shown, problem, mutate, dismiss } = useOptimistic(data, set);

  return {
    catalog: shown,
    failed: status === 'error',
    reload,
    problem,
    dismissProblem: dismiss,

    // Nothing has to be sent here. The change leaves the catalog as it is, send resolves with the
    // connection that was passed in, and settle writes it to the account.
    applyConnection(slug, accountId, connection) {
      void mutate({
        change: (catalog) => catalog,
        send: async () => connection,
        settle: (catalog, answer) => withAnswer(catalog, { slug, accountId }, answer, 'keep'),
        failed: '',
      });
    },

    rename({ slug }, { id: accountId }, label) {
      void mutate({
        // Only the account with this id gets a new object with the new label; the others are
        // passed on as they are.
        change: (catalog) =>
          withAccounts(catalog, slug, (accounts) =>
            accounts.map((account) => (account.id === accountId ? { ...account, label } : account)),
          ),
        send: () => connectors.rename(slug, accountId, label),
        settle: (catalog, answer) => withAnswer(catalog, { slug, accountId }, answer, 'remove'),
        lane: laneOf(slug, accountId),
        // A function, since the words depend on the failure: a taken name gets its own sentence,
        // and everything else the general one.
        failed: (failure) =>
          isTaken(failure) ? t('connectors.rename-taken-description') : problemWords('rename-error'),
      });
    },

    disconnect({ slug }, { id: accountId }) {
      void mutate({
        change: (catalog) =>
          withAccounts(catalog, slug, (accounts) => accounts.filter(({ id }) => id !== accountId)),
        send: () => connectors.disconnect(slug, accountId),
        settle: (catalog, answer) => withAnswer(catalog, { slug, accountId }, answer, 'remove'),
        lane: laneOf(slug, accountId),
        failed: problemWords('disconnect-error'),
      });
    },
  };
}

/**
 * Renaming and disconnecting the same account give the same lane, and other accounts have their
 * own. Slug "mail" with account "7" gives "connector:mail:7".
 */
function laneOf(slug: string, accountId: string): string {
  return `connector:${slug}:${accountId}`;
}

/** The back end's answer to a name that another account has. */
function isTaken(failure: unknown): boolean {
  // Only the message is looked at. The word boundaries let "status 409" match but not "1409".
  return failure instanceof Error && /\b409\b/.test(failure.message);
}
