/** The outbox as the library looks into it. */
import type { LocalStore } from '../../account/stores/local-store.ts';
import {
  markWrite,
  type OutboxWrite,
  pendingWrites,
  type WriteKind,
} from '../../account/stores/outbox-writes.ts';
import { assertCurrent, type LibraryScope, orNothing } from './scope.ts';

export interface HeldWrites {
  /** Oldest first, as they are at the moment of the call. */
  of: <Kind extends WriteKind>(kind: Kind) => Extract<OutboxWrite, { kind: Kind }>[];
  /** Takes writes out: they will not be sent. */
  settle: (keys: readonly string[]) => void;
}

/** The outbox for those who can't do without it. It is this sign-in's only until the next wait. */
export async function openOutbox(scope: LibraryScope): Promise<LocalStore> {
  const outbox = await scope.deps.outbox();
  assertCurrent(scope);
  return outbox;
}

/** An outbox that can't be opened holds nothing. */
export async function heldWrites(scope: LibraryScope): Promise<HeldWrites> {
  const outbox = await orNothing(scope.deps.outbox());
  assertCurrent(scope);
  return {
    of: (kind) => (outbox ? pendingWrites(outbox, kind) : []),
    settle(keys) {
      if (outbox) for (const key of keys) markWrite(outbox, key, 'settled');
    },
  };
}
