/**
 * What waits to be told of how results reach the user, and what was told in the last months. A year of results leaves
 * much of it, and none is worth a look through the whole file at every start, as the writes in the outbox are.
 */
import { turnOfOthers } from '../../base/turn-of-others.ts';
import { accountKey, sessionKey } from '../stores/account-key.ts';
import { type AccountStore, type AccountStorePlace, createAccountStore } from '../stores/account-store.ts';
import { type LocalStore, openStore } from '../stores/local-store.ts';
import { adoptCoreUsage } from './adoption.ts';
import { heldIntents, relayResultDeliveryIntents } from './result-deliveries.ts';

export interface UsageReportsDeps extends AccountStorePlace {
  /** Opens the mirror of the current sign-in. */
  localData: () => Promise<LocalStore>;
  /** Opens the outbox, where earlier versions kept the reports. */
  outbox: () => Promise<LocalStore>;
}

export interface UsageReports extends Pick<AccountStore, 'open' | 'opened' | 'close'> {
  /** Moves the deliveries that a mirror still holds to the reports of their accounts. */
  retainResultDeliveryIntents: (localData: LocalStore) => void;
}

/** So many take some milliseconds. */
const MOVED_AT_ONCE = 100;

export function createUsageReports({ localData, outbox, ...place }: UsageReportsDeps): UsageReports {
  /** Whose the sign-ins of this run turned out to be. */
  const users = new Map<string, string>();
  const { open, opened, using, close } = createAccountStore({
    ...place,
    name: 'usage-reports',
    openFile: openStore,
    adoptInterim: adoptCoreUsage,
    async adoptOthers(store, signedIn) {
      const interim = sessionKey(signedIn.sessionId);
      if (signedIn.userId) users.set(interim, signedIn.userId);
      const mirror = await localData();
      for (const account of new Set([interim, accountKey(signedIn)]))
        relayResultDeliveryIntents(mirror, store, account);
      const earlier = await outbox();
      const present = await place.owner();
      // By now it may be the outbox of somebody else.
      if (!present || accountKey(present) !== accountKey(signedIn)) return;
      while (adoptCoreUsage(earlier, store, MOVED_AT_ONCE)) await turnOfOthers();
    },
  });

  return {
    open,
    opened,
    close,
    retainResultDeliveryIntents(mirror) {
      for (const account of new Set(heldIntents(mirror).map((intent) => intent.account))) {
        using(users.get(account) ?? account, (store) => relayResultDeliveryIntents(mirror, store, account));
      }
    },
  };
}
