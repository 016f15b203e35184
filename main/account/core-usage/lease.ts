/**
 * A page asks for a lease before it reports anything and shows it with every report, so that nothing that was
 * seen under one sign-in is ever counted for the next.
 */
import { randomUUID } from 'node:crypto';
import { recordOf } from '../../base/values/stored-values.ts';
import type { SessionOwner } from '../sign-in/auth-state.ts';
import { StaleSessionError } from '../sign-in/sign-in-errors.ts';
import type { CoreUsageLease } from './page-records.ts';

export interface LeaseDeps {
  generation: () => number;
  owner: () => Promise<SessionOwner | undefined>;
}

export interface Leases {
  /** Nothing while signed out, and while the sign-in is changing. */
  current: () => Promise<CoreUsageLease | undefined>;
  /** Gives the current lease, and fails with `StaleSessionError` for any other. */
  check: (lease: unknown) => Promise<CoreUsageLease>;
  /** The same at once, as far as is known without asking who is signed in. */
  checkNow: (lease: CoreUsageLease) => void;
}

export function createLeases({ generation, owner }: LeaseDeps): Leases {
  let held: { sessionId: string; lease: CoreUsageLease } | undefined;

  async function current(): Promise<CoreUsageLease | undefined> {
    const present = generation();
    const signedIn = await owner();
    if (!signedIn || generation() !== present) return undefined;
    if (held?.lease.generation !== present || held.sessionId !== signedIn.sessionId) {
      held = { sessionId: signedIn.sessionId, lease: { generation: present, owner: randomUUID() } };
    }
    return held.lease;
  }

  return {
    current,
    async check(lease) {
      const present = await current();
      const shown = recordOf(lease);
      if (!present || shown.generation !== present.generation || shown.owner !== present.owner) {
        throw new StaleSessionError();
      }
      return present;
    },
    checkNow(lease) {
      if (generation() !== lease.generation || held?.lease.owner !== lease.owner)
        throw new StaleSessionError();
    },
  };
}
