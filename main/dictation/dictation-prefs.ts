/**
 * What the user may set for dictation, and the test of each field. Pages send changes, the preferences file holds
 * them and the account keeps four of them, all by the same tests.
 */
import { isRecord } from '../base/values/stored-values.ts';
import { isDictationLanguages } from './dictation-languages.ts';
import type { RingIdentity } from './ring-settings.ts';
import { isKeySpec, type KeySpec } from './trigger-key.ts';

export const CLEANUP_LEVELS = ['none', 'light', 'medium'] as const;
export type CleanupLevel = (typeof CLEANUP_LEVELS)[number];

export const BAR_VISIBILITIES = ['always', 'whileDictating'] as const;
export type BarVisibility = (typeof BAR_VISIBILITIES)[number];

/** These follow the account to its other computers. */
export interface AccountDictationSettings {
  cleanup: CleanupLevel;
  languages: 'auto' | string[];
  /** For how many days texts are kept: -1 for ever, 0 not at all. */
  historyDays: number;
  keepAudio: boolean;
}

export interface DictationPrefs extends AccountDictationSettings {
  /** Begins and ends a dictation hands-free. */
  toggle: KeySpec | null;
  /** Dictates while it is held. */
  hold: KeySpec | null;
  /** Shortcuts as texts, "Control+Alt+V". */
  pasteLast: string | null;
  copyLast: string | null;
  bar: BarVisibility;
  /** None for the system's. */
  microphone: string | null;
  ring?: { enabled: boolean; deviceId: string | null };
  ringSetup?: { connected: boolean; dismissed: boolean };
  ringIdentity?: RingIdentity;
  /** By the ring's address. */
  ringGestures?: { readonly [mac: string]: RingGestures };
  ringAutoSend?: boolean;
}

/** What each of the ring's four gestures is, and what it does. */
export interface RingGestures {
  map: number[];
  actions: ('dictation' | 'send')[];
}

type Test = (value: unknown) => boolean;

const isBoolean: Test = (value) => typeof value === 'boolean';
const orNone =
  (test: Test): Test =>
  (value) =>
    value === null || test(value);
const isOneOf =
  (allowed: readonly unknown[]): Test =>
  (value) =>
    allowed.includes(value);
const isText =
  (most: number): Test =>
  (value) =>
    typeof value === 'string' && value.length >= 1 && value.length <= most;

const UUID = /^[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;
const RING_MAC = /^(?!00(?::00){5}$)[0-9A-F]{2}(?::[0-9A-F]{2}){5}$/;
const matches =
  (pattern: RegExp): Test =>
  (value) =>
    typeof value === 'string' && pattern.test(value);

/** A record of exactly these fields. */
function isRecordOf(tests: { readonly [field: string]: Test }): Test {
  const fields = Object.entries(tests);
  return (value) =>
    isRecord(value) &&
    Object.keys(value).length === fields.length &&
    fields.every(([field, test]) => Object.hasOwn(value, field) && test(value[field]));
}

const LONGEST_HISTORY_DAYS = 3650;
const MOST_RINGS = 64;

const ACCOUNT_TESTS = {
  cleanup: isOneOf(CLEANUP_LEVELS),
  languages: isDictationLanguages,
  historyDays: (value) =>
    Number.isInteger(value) && Number(value) >= -1 && Number(value) <= LONGEST_HISTORY_DAYS,
  keepAudio: isBoolean,
} satisfies Record<keyof AccountDictationSettings, Test>;

/** In the order in which the fields are read and compared. */
export const PREFS_TESTS = {
  toggle: orNone(isKeySpec),
  hold: orNone(isKeySpec),
  pasteLast: orNone((value) => typeof value === 'string'),
  ...ACCOUNT_TESTS,
  bar: isOneOf(BAR_VISIBILITIES),
  microphone: orNone(isText(256)),
  copyLast: orNone((value) => typeof value === 'string'),
  ring: isRecordOf({ enabled: isBoolean, deviceId: orNone(matches(UUID)) }),
  ringSetup: isRecordOf({ connected: isBoolean, dismissed: isBoolean }),
  ringIdentity: isRecordOf({
    id: matches(UUID),
    name: (value) => typeof value === 'string' && value.length <= 256,
    mac: matches(RING_MAC),
  }),
  ringGestures: isRingGestures,
  ringAutoSend: isBoolean,
} satisfies Record<keyof DictationPrefs, Test>;

function isRingGestures(value: unknown): boolean {
  if (!isRecord(value)) return false;
  const rings = Object.entries(value);
  return (
    rings.length <= MOST_RINGS &&
    rings.every(([mac, gestures]) => RING_MAC.test(mac) && isGestureMap(gestures))
  );
}

const isGestureMap = isRecordOf({
  map: (value) =>
    isFour(value, isOneOf([1, 2, 3])) &&
    [1, 2].every((once) => value.filter((each) => each === once).length <= 1),
  actions: (value) => isFour(value, isOneOf(['dictation', 'send'])),
});

function isFour(value: unknown, test: Test): value is unknown[] {
  return Array.isArray(value) && value.length === 4 && value.every(test);
}

/** Whether the preferences can take a change as it stands; whether its keys are free is found out later. */
export function isPrefsPatch(value: unknown): value is Partial<DictationPrefs> {
  return (
    isRecord(value) &&
    Object.entries(value).every(([field, given]) => isPrefsField(field) && PREFS_TESTS[field](given))
  );
}

function isPrefsField(field: string): field is keyof DictationPrefs {
  return Object.hasOwn(PREFS_TESTS, field);
}

/** The fields of a change that the account keeps. */
export function accountPatch(value: unknown): Partial<AccountDictationSettings> {
  if (!isRecord(value)) return {};
  const kept = Object.entries(ACCOUNT_TESTS).filter(
    ([field, test]) => Object.hasOwn(value, field) && test(value[field]),
  );
  return Object.fromEntries(kept.map(([field]) => [field, value[field]]));
}
