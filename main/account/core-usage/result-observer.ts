import { randomUUID } from 'node:crypto';
import type { LocalStore } from '../stores/local-store.ts';
import type { Leases } from './lease.ts';
import type { CoreStamp } from './loss-counter.ts';
import type { CoreUsageLease } from './page-records.ts';
import {
  type DeliveryPhase,
  heldDelivery,
  heldIntents,
  type ResultDeliveryIntent,
  type ResultIdentity,
  relayResultDeliveryIntents,
  resultDeliveryKey,
  retainResultDeliveries,
} from './result-deliveries.ts';

/** What the library tells of the results that a sync brings, batch by batch. */
export interface ResultObserver {
  /** They came from the back end. Never fails. */
  received: (identities: readonly ResultIdentity[]) => void;
  /** To be saved in one write with the results. Fails when the sign-in has changed. */
  intents: (identities: readonly ResultIdentity[], localData: LocalStore) => ResultDeliveryIntent[];
  /** They are saved. Never fails. */
  committed: (localData: LocalStore) => void;
}

interface ResultObserverDeps {
  lease: CoreUsageLease;
  leases: Leases;
  /** The store that is open now: it is another once the account's id is learned. */
  reports: () => LocalStore;
  account: string;
  stamp: () => CoreStamp;
  /** Runs a step whose failure must not reach the library. */
  guarded: (operation: string, step: () => void) => void;
  drain: () => void;
}

export function createResultObserver(deps: ResultObserverDeps): ResultObserver {
  const { lease, leases, reports, account, stamp, guarded, drain } = deps;

  function intentsOf(identities: readonly ResultIdentity[], phase: DeliveryPhase): ResultDeliveryIntent[] {
    leases.checkNow(lease);
    return identities
      .map((identity) => ({
        ...identity,
        kind: 'result_delivery' as const,
        phase,
        eventId: randomUUID(),
        ...stamp(),
      }))
      .filter((event) => !heldDelivery(reports(), resultDeliveryKey(event)))
      .map((event) => ({ account, event, queuedAt: event.occurredAtMs }));
  }

  return {
    received(identities) {
      guarded('result_receipt_failed', () => {
        retainResultDeliveries(reports(), intentsOf(identities, 'received'));
        drain();
      });
    },
    intents(identities, localData) {
      const intents = intentsOf(identities, 'local_available');
      if (intents.length === 0) return intents;
      const held = new Set(
        heldIntents(localData)
          .filter((intent) => intent.account === account)
          .map(({ event }) => resultDeliveryKey(event)),
      );
      return intents.filter(({ event }) => !held.has(resultDeliveryKey(event)));
    },
    committed(localData) {
      guarded('result_intent_transfer_failed', () => {
        leases.checkNow(lease);
        relayResultDeliveryIntents(localData, reports(), account);
        drain();
      });
    },
  };
}
