/**
 * One store for each account and environment, which outlives its sign-ins. While a sign-in has not told whose it is yet,
 * what it keeps waits in an interim store of its own, which the account's takes over.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { EnvironmentName } from '../build-settings.ts';
import type { SessionOwner } from '../sign-in/auth-state.ts';
import { AuthRequiredError } from '../sign-in/sign-in-errors.ts';
import { accountFileName } from './account-file-name.ts';
import { accountKey, sessionKey } from './account-key.ts';
import { type DatabaseKey, removeFiles } from './encrypted-database.ts';
import { type LocalStore, openSafeStore, openStore } from './local-store.ts';

export interface AccountStorePlace {
  dir: string;
  environment: EnvironmentName;
  /** Who is signed in, as far as is known without a network. */
  owner: () => Promise<SessionOwner | undefined>;
  key: DatabaseKey;
}

interface AccountStoreDeps extends AccountStorePlace {
  /** For the log. */
  name: string;
  /** Opens a file for the first time. One that turns out to be damaged is then opened as a safe store. */
  openFile: typeof openStore;
  /** Takes over what an interim store holds, which is deleted then. */
  adoptInterim: (interim: LocalStore, store: LocalStore) => void;
  /** Takes over what waits elsewhere. What fails stays where it is, for the next opening. */
  adoptOthers: (store: LocalStore, signedIn: SessionOwner) => Promise<void>;
}

export interface AccountStore {
  /** The signed-in account's store. It may be closed when the account changes: open it again after each wait. */
  open: () => Promise<LocalStore>;
  /** For what can't wait: the store that is open at this moment. */
  opened: () => LocalStore | undefined;
  /** Works on any account's store, also while it is open. */
  using: <Result>(account: string, work: (store: LocalStore) => Result) => Result;
  exists: (account: string) => boolean;
  discard: (account: string) => void;
  close: () => void;
}

interface OpenStore {
  file: string;
  store: LocalStore;
  /** Settles once everything that waited elsewhere is taken over, or could not be. */
  adoption: Promise<void>;
}

export function createAccountStore(deps: AccountStoreDeps): AccountStore {
  const { name, dir, environment, owner, key, openFile, adoptInterim, adoptOthers } = deps;
  let held: OpenStore | undefined;

  async function open(): Promise<LocalStore> {
    const signedIn = await owner();
    if (!signedIn) throw new AuthRequiredError();
    const current = openFor(signedIn);
    await current.adoption;
    return current === held ? current.store : open();
  }

  function openFor(signedIn: SessionOwner): OpenStore {
    const file = fileOf(accountKey(signedIn));
    const isDamaged = held?.file === file && held.store.isOver();
    if (held?.file === file && !isDamaged) return held;
    close();
    const store = (isDamaged ? openSafeStore : openFile)(file, key());
    held = { file, store, adoption: adopt(store, signedIn) };
    return held;
  }

  async function adopt(store: LocalStore, signedIn: SessionOwner): Promise<void> {
    try {
      const interim = sessionKey(signedIn.sessionId);
      if (signedIn.userId && exists(interim)) {
        using(interim, (earlier) => adoptInterim(earlier, store));
        discard(interim);
      }
      await adoptOthers(store, signedIn);
    } catch (failure) {
      const reason = failure instanceof Error ? failure.name : typeof failure;
      console.error(`[${name}] could not take in earlier writes:`, reason);
    }
  }

  function close(): void {
    held?.store.close();
    held = undefined;
  }

  function using<Result>(account: string, work: (store: LocalStore) => Result): Result {
    const store = openStore(fileOf(account), key());
    try {
      return work(store);
    } finally {
      store.close();
    }
  }

  const exists = (account: string) => existsSync(fileOf(account));

  function discard(account: string): void {
    const file = fileOf(account);
    if (held?.file === file) close();
    removeFiles(dir, (other) => join(dir, other) === file);
  }

  function fileOf(account: string): string {
    return join(dir, `${accountFileName(environment, account)}.db`);
  }

  return { open, opened: () => held?.store, using, exists, discard, close };
}
