/**
 * Keeps the four dictation settings that belong to the account in step with the back end. What the person chose on
 * this computer before is offered to an account once; after that the account's values hold. An answer counts only
 * under the sign-in that asked for it, and never over a change made since.
 */
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import {
  type AccountDictationSettings,
  accountPatch,
  DICTATION_DEFAULTS,
} from '../../account/dictation/account-settings.ts';
import type { RecordFile } from '../../base/record-file.ts';
import { isForeign } from './prefs-store.ts';

type Settings = Partial<AccountDictationSettings>;

export interface AccountSyncDeps {
  allowed: () => boolean;
  account: () => Promise<string | undefined>;
  generation: () => number;
  api: (owner: string) => Pick<QuarroApi, 'getUserSettings' | 'putDictationSettings'>;
  /** The file of the preferences. */
  file: RecordFile<unknown>;
  apply: (owner: string, settings: Settings) => void;
}

export interface AccountSync extends Pick<AccountSyncDeps, 'allowed' | 'generation'> {
  /** Never fails: without an answer the preferences stay as they are. */
  pull: (owner?: string) => Promise<void>;
  push: (change: Settings) => Promise<void>;
}

interface Identity {
  owner: string;
  generation: number;
}

/** The account whose first pull on this computer is done. */
const ACCOUNT_SEEDED = 'accountSeeded';

export function createAccountSync({
  allowed,
  account,
  generation,
  api,
  file,
  apply,
}: AccountSyncDeps): AccountSync {
  let pushes = 0;
  /** Rises when a push begins and when it is saved: a read between the two may have overtaken it. */
  let changes = 0;
  let pulling: { generation: number; done: Promise<void> } | undefined;

  function pull(owner?: string): Promise<void> {
    if (!allowed()) return Promise.resolve();
    if (pulling?.generation === generation()) return pulling.done;
    const done = pullOnce(owner)
      .catch(() => undefined)
      .finally(() => {
        if (pulling?.done === done) pulling = undefined;
      });
    pulling = { generation: generation(), done };
    return done;
  }

  async function pullOnce(expected: string | undefined): Promise<void> {
    const changesBefore = changes;
    const identity = await identify();
    if (!identity || (expected ?? identity.owner) !== identity.owner) return;
    const { owner } = identity;
    const isNew = file.get(ACCOUNT_SEEDED) !== owner;
    const isOthers = isForeign(file, owner);
    const offer = isNew && !isOthers ? accountPatch(file.all()) : {};
    const settings = isEmpty(offer)
      ? { ...(isOthers && DICTATION_DEFAULTS), ...(await read(owner)) }
      : await save(owner, { ...offer, fillOnly: true });
    if (!(await isCurrent(identity)) || changes !== changesBefore) return;
    apply(owner, settings);
    if (isNew) file.update({ [ACCOUNT_SEEDED]: owner });
  }

  async function push(change: Settings): Promise<void> {
    const settings = accountPatch(change);
    if (!allowed() || isEmpty(settings)) return;
    pushes += 1;
    changes += 1;
    const thisPush = pushes;
    const identity = await identify();
    if (!identity) throw new Error('Dictation account changed');
    const saved = await save(identity.owner, settings);
    changes += 1;
    if (!(await isCurrent(identity))) throw new Error('Dictation account changed');
    if (pushes === thisPush) apply(identity.owner, saved);
  }

  async function read(owner: string): Promise<Settings> {
    const { extras } = await api(owner).getUserSettings();
    return accountPatch(extras?.dictation);
  }

  async function save(owner: string, body: Settings & { fillOnly?: true }): Promise<Settings> {
    const saved = await api(owner).putDictationSettings(body);
    if (!saved) throw new Error('Dictation settings were not saved');
    return accountPatch(saved);
  }

  async function identify(): Promise<Identity | undefined> {
    const begun = generation();
    const owner = await account();
    return owner && allowed() && generation() === begun ? { owner, generation: begun } : undefined;
  }

  async function isCurrent(identity: Identity): Promise<boolean> {
    const current = await identify();
    return current?.owner === identity.owner && current.generation === identity.generation;
  }

  return { allowed, generation, pull, push };
}

function isEmpty(settings: Settings): boolean {
  return Object.keys(settings).length === 0;
}
