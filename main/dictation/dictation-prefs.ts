/**
 * What the user may set for dictation, and the test of each field. Pages send changes, the preferences file holds
 * them and the account keeps four of them, all by the same tests.
 */
import {
  ACCOUNT_DICTATION_FIELDS,
  type AccountDictationSettings,
} from '../account/dictation/account-settings.ts';
import { isRingMAC } from '../account/dictation/ring-address.ts';
import { UUID_IN_ANY_CASE } from '../base/values/ids.ts';
import { isRecord } from '../base/values/stored-values.ts';
import { isRingGestureMap } from './ring/ring-messages.ts';
import type { RingIdentity } from './ring-settings.ts';
import { isKeySpec, type KeySpec } from './trigger-key.ts';

export const BAR_VISIBILITIES = ['always', 'whileDictating'] as const;
export type BarVisibility = (typeof BAR_VISIBILITIES)[number];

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

const isDeviceId: Test = (value) => typeof value === 'string' && UUID_IN_ANY_CASE.test(value);

/** A record of exactly these fields. */
function isRecordOf(tests: { readonly [field: string]: Test }): Test {
  const fields = Object.entries(tests);
  return (value) =>
    isRecord(value) &&
    Object.keys(value).length === fields.length &&
    fields.every(([field, test]) => Object.hasOwn(value, field) && test(value[field]));
}

const MOST_RINGS = 64;

/** In the order in which the fields are read and compared. */
export const PREFS_TESTS = {
  toggle: orNone(isKeySpec),
  hold: orNone(isKeySpec),
  pasteLast: orNone((value) => typeof value === 'string'),
  ...ACCOUNT_DICTATION_FIELDS,
  bar: isOneOf(BAR_VISIBILITIES),
  microphone: orNone(isText(256)),
  copyLast: orNone((value) => typeof value === 'string'),
  ring: isRecordOf({ enabled: isBoolean, deviceId: orNone(isDeviceId) }),
  ringSetup: isRecordOf({ connected: isBoolean, dismissed: isBoolean }),
  ringIdentity: isRecordOf({
    id: isDeviceId,
    name: (value) => typeof value === 'string' && value.length <= 256,
    mac: isRingMAC,
  }),
  ringGestures: isRingGestures,
  ringAutoSend: isBoolean,
} satisfies Record<keyof DictationPrefs, Test>;

function isRingGestures(value: unknown): boolean {
  if (!isRecord(value)) return false;
  const rings = Object.entries(value);
  return (
    rings.length <= MOST_RINGS && rings.every(([mac, gestures]) => isRingMAC(mac) && isGestureMap(gestures))
  );
}

const isGestureMap = isRecordOf({
  map: isRingGestureMap,
  actions: (value) => isFour(value, isOneOf(['dictation', 'send'])),
});

function isFour(value: unknown, test: Test): boolean {
  return Array.isArray(value) && value.length === 4 && value.every(test);
}

/** Whether the preferences can take a change as it stands; whether its keys are free is found out later. */
export function isPrefsPatch(value: unknown): value is Partial<DictationPrefs> {
  return (
    isRecord(value) &&
    Object.entries(value).every(([field, given]) => isPrefsField(field) && PREFS_TESTS[field](given))
  );
}

export function isPrefsField(field: string): field is keyof DictationPrefs {
  return Object.hasOwn(PREFS_TESTS, field);
}
