/**
 * This computer's dictation preferences, in a file that holds only what differs from the platform's defaults: a
 * default that changes in a later version then reaches everybody who never chose.
 */
import { DICTATION_DEFAULTS } from '../../account/dictation/account-settings.ts';
import type { RecordFile } from '../../base/record-file.ts';
import { type DictationPrefs, isPrefsField, PREFS_TESTS } from '../dictation-prefs.ts';
import type { PrefsProblem } from '../dictation-settings.ts';
import {
  DICTATION_SHORTCUT_IDS,
  type DictationKeyField,
  dictationKeyDefaults,
  keySpecAccelerator,
  sameKey,
  TRIGGER_KEY_FIELDS,
} from '../keys/dictation-keys.ts';
import { parseAccelerator, shortcutFault, writeAccelerator } from '../keys/key-spec.ts';

/** The account whose settings the file holds. */
const ACCOUNT_OWNER = 'accountOwner';

/** Why a dictation key can't have an accelerator, or nothing. */
export type KeyCheck = (field: DictationKeyField, accelerator: string) => PrefsProblem | undefined;

export interface DictationPrefsStore {
  get: () => DictationPrefs;
  /** The preferences with the patch; with a problem, as they are. Fails for a shortcut that names no keys. */
  validate: (
    patch: Partial<DictationPrefs>,
    check?: KeyCheck,
  ) => { next: DictationPrefs; problem?: PrefsProblem };
  /** With an owner, the account's settings among them are that account's. */
  commit: (next: DictationPrefs, owner?: string) => void;
  /** For how many days this account's texts are kept. One account's choice never shortens another's history. */
  historyDays: (owner: string) => number;
}

const FIELDS = Object.keys(PREFS_TESTS).filter(isPrefsField);
const FOR_EVER = -1;

export function createDictationPrefs(file: RecordFile<unknown>, platform = 'darwin'): DictationPrefsStore {
  const defaults = defaultsFor(platform);

  function get(): DictationPrefs {
    const stored = FIELDS.filter((field) => isUsable(field, file.get(field)));
    return { ...defaults, ...Object.fromEntries(stored.map((field) => [field, file.get(field)])) };
  }

  /** The system throws at a shortcut that names no keys, which would keep dictation from starting. */
  function isUsable(field: keyof DictationPrefs, value: unknown): boolean {
    const isShortcut = typeof value === 'string' && DICTATION_SHORTCUT_IDS.some((id) => id === field);
    return isShortcut ? parseAccelerator(value, platform) !== undefined : PREFS_TESTS[field](value);
  }

  const validate: DictationPrefsStore['validate'] = (patch, check) => {
    const current = get();
    const next = { ...current, ...patch };
    const refused = (problem: PrefsProblem) => ({ next: current, problem });
    if (!next.toggle && !next.hold) return refused({ kind: 'needs-shortcut' });
    if (sameKey(next.toggle, next.hold)) return refused({ kind: 'same-key' });

    for (const field of TRIGGER_KEY_FIELDS) {
      const key = patch[field];
      const accelerator = key && keySpecAccelerator(key, platform);
      const problem = accelerator && check?.(field, accelerator);
      if (problem) return refused(problem);
    }
    for (const id of DICTATION_SHORTCUT_IDS) {
      const text = patch[id];
      if (typeof text !== 'string') continue;
      const chord = parseAccelerator(text, platform);
      if (!chord) throw new Error('Not a key Noriva can use');
      const fault = shortcutFault(chord, platform);
      if (fault) return refused({ kind: 'shortcut', id, problem: fault });
      next[id] = writeAccelerator(chord);
      const problem = check?.(id, next[id]);
      if (problem) return refused(problem);
    }
    return { next };
  };

  function commit(next: DictationPrefs, owner?: string): void {
    const current = get();
    const changes: Record<string, unknown> = {};
    for (const field of FIELDS) {
      if (isSameValue(next[field], current[field])) continue;
      changes[field] = isSameValue(next[field], defaults[field]) ? undefined : next[field];
    }
    if (owner && owner !== file.get(ACCOUNT_OWNER)) changes[ACCOUNT_OWNER] = owner;
    if (Object.keys(changes).length > 0) file.update(changes);
  }

  const historyDays = (owner: string) => (isForeign(file, owner) ? FOR_EVER : get().historyDays);

  return { get, validate, commit, historyDays };
}

function defaultsFor(platform: string): DictationPrefs {
  return { ...dictationKeyDefaults(platform), ...DICTATION_DEFAULTS, bar: 'always', microphone: null };
}

/** Whether the file holds the settings of another account. */
export function isForeign(file: RecordFile<unknown>, owner: string): boolean {
  return (file.get(ACCOUNT_OWNER) ?? owner) !== owner;
}

export function isSameValue(one: unknown, other: unknown): boolean {
  return JSON.stringify(one) === JSON.stringify(other);
}
