/**
 * What the macOS helper says about the smart ring, and what it is told. A generation is the helper's name for one
 * attempt at a link: every report carries it, so that a late one can't move a newer link.
 */
import {
  filledText,
  isFiniteNumber,
  oneOf,
  present,
  recordOf,
  type StoredRecord,
} from '../../base/values/stored-values.ts';
import type { FoundRing } from '../ring-settings.ts';

/**
 * Serves as both the type of a status's `state` and the check made of it at run time; a word that
 * isn't matched here drops the whole status.
 */
const LINK_STATES = ['disconnected', 'connecting', 'preparing', 'ready', 'blocked'] as const;
const GESTURE_STATES = ['available', 'pending', 'applying', 'applied', 'unsupported', 'failed'] as const;

/** What each of the ring's four gestures is: 1 and 2 at most once, 3 for the others. */
export type RingGestureMap = number[];

/**
 * The types say less than the parser checks: that `pressId` is a decimal text or `gesture` runs
 * from 1 to 4 holds only for events that came through `parseRingEvent`.
 */
export type RingEvent =
  | {
      type: 'ringAuthRequired';
      generation: string;
      userId: string;
      sn: string;
      mac: string;
      deviceId: string;
    }
  /** Phase 1 opens a press, 2 names its stream, 3 closes it. The ids are 64-bit numbers, hence texts. */
  | {
      type: 'ringPress';
      generation: string;
      phase: 1 | 2 | 3;
      pressId: string;
      sequence: number;
      /**
       * "0" in phases 1 and 3, another number in phase 2.
       */
      stream: string;
    }
  | { type: 'ringInfo'; generation: string; battery?: number; firmware?: string }
  | {
      type: 'ringGestureConfig';
      generation: string;
      state: (typeof GESTURE_STATES)[number];
      /**
       * Present whenever the state is "applied" or `appliedConfigurationId` is given.
       */
      map?: RingGestureMap;
      /** The change that was asked for, and the one in force. */
      configurationId?: string;
      appliedConfigurationId?: string;
    }
  | { type: 'ringGesture'; generation: string; gesture: number; stream: string; configurationId?: string }
  | { type: 'ringStatus'; generation: string; state: (typeof LINK_STATES)[number]; reason?: string }
  /** Not complete while the scan goes on. */
  | { type: 'ringDevices'; complete?: boolean; devices: FoundRing[] }
  | { type: 'ringCapture'; generation: string; captureId: string; state: 'started' | 'stopping' }
  /** Verified, with the dictation's id, when the recording was handed over whole. */
  | {
      type: 'ringEnded';
      generation: string;
      captureId: string;
      integrity: 'verified' | 'failed';
      id?: string;
      error?: string;
    };

/**
 * Picks one member of the union by its `type`, so that a handler gets its report already narrowed:
 * `RingEventOf<'ringInfo'>` has `battery` and `firmware` without a further check.
 */
export type RingEventOf<Type extends RingEvent['type']> = Extract<RingEvent, { type: Type }>;

export type RingAuthRefusal = 'bound_other_user' | 'server_unbound' | 'auth_unavailable';

/**
 * Commands about a link name its generation and commands about a capture its id; connect,
 * disconnect and scan carry neither.
 */
export type RingCommand = { type: 'ring' } & (
  | { action: 'connect'; deviceId: string }
  /** Ends the link and any scan. */
  | { action: 'disconnect' }
  | { action: 'scan' }
  | { action: 'auth'; generation: string; bindKey: string }
  | { action: 'authReject'; generation: string; reason: RingAuthRefusal }
  | { action: 'standby'; generation: string; enabled: boolean }
  | { action: 'discardReceipt'; generation: string }
  /** Stops a capture, or refuses it. */
  | { action: 'stop'; captureId: string }
  /** The capture's audio then comes as that of the dictation with this id. */
  | { action: 'accept'; captureId: string; id: string }
  | { action: 'gestures'; generation: string; configurationId: string; map: RingGestureMap }
);

/**
 * A longer list is refused whole, not cut: 256 devices pass, 257 yield no event.
 */
const MOST_DEVICES = 256;
const LONGEST_FIRMWARE = 64;
const LONGEST_CONFIGURATION_ID = 128;
/**
 * 4294967295, the largest unsigned 32-bit number. A JavaScript number holds it exactly, which it
 * can't do for every 64-bit id.
 */
const LAST_SEQUENCE = 2 ** 32 - 1;
/**
 * Knows upper case only, so `deviceOf` raises the text before the test.
 */
const MAC = /^[0-9A-F]{2}(?::[0-9A-F]{2}){5}$/;

/** What a message says of the ring; nothing for one that breaks a rule or isn't about it. */
export function parseRingEvent(message: StoredRecord): RingEvent | undefined {
  // A list of devices belongs to no link and has no generation, so it must be taken before the
  // check below, which would drop it.
  if (message.type === 'ringDevices') return devicesOf(message);
  const generation = filledText(message.generation);
  if (!generation) return undefined;
  switch (message.type) {
    case 'ringAuthRequired':
      return authRequestOf(message, generation);
    case 'ringPress':
      return pressOf(message, generation);
    case 'ringInfo':
      return infoOf(message, generation);
    case 'ringGestureConfig':
      return gestureConfigOf(message, generation);
    case 'ringGesture':
      return gestureOf(message, generation);
    case 'ringStatus': {
      const state = oneOf(LINK_STATES, message.state);
      return state && present({ type: 'ringStatus', generation, state, reason: filledText(message.reason) });
    }
    case 'ringCapture': {
      const captureId = filledText(message.captureId);
      const state = oneOf(['started', 'stopping'], message.state);
      return captureId && state ? { type: 'ringCapture', generation, captureId, state } : undefined;
    }
    case 'ringEnded':
      return endOf(message, generation);
    default:
      return undefined;
  }
}

/**
 * [1, 2, 3, 3] passes. [1, 1, 2, 3] fails, as 1 stands first at index 0 and last at index 1. [3,
 * 3, 3, 3] passes too: for a missing number both searches give -1.
 */
export function isRingGestureMap(value: unknown): value is RingGestureMap {
  return (
    Array.isArray(value) &&
    value.length === 4 &&
    value.every((entry) => isWhole(entry, 1, 3)) &&
    [1, 2].every((once) => value.indexOf(once) === value.lastIndexOf(once))
  );
}

function authRequestOf(message: StoredRecord, generation: string): RingEvent | undefined {
  const [userId, sn, mac, deviceId] = [message.userId, message.sn, message.mac, message.deviceId].map(
    filledText,
  );
  // One field that is missing drops the request, so whoever answers it has all four.
  if (!userId || !sn || !mac || !deviceId) return undefined;
  return { type: 'ringAuthRequired', generation, userId, sn, mac, deviceId };
}

function pressOf(
  { phase, pressId, sequence, stream }: StoredRecord,
  generation: string,
): RingEvent | undefined {
  // Compared with the literals themselves, because that narrows the value to 1, 2 or 3; `isWhole`
  // would only make it a number.
  if (phase !== 1 && phase !== 2 && phase !== 3) return undefined;
  if (!isDecimal64(pressId) || pressId === '0' || !isWhole(sequence, 1, LAST_SEQUENCE)) return undefined;
  // The stream must be other than "0" exactly in phase 2. Phase 2 with "0" gives false against
  // true and is refused; so is phase 1 with "77", true against false.
  if (!isDecimal64(stream) || (stream !== '0') !== (phase === 2)) return undefined;
  return { type: 'ringPress', generation, phase, pressId, sequence, stream };
}

function infoOf({ battery, firmware }: StoredRecord, generation: string): RingEvent | undefined {
  // A battery of 101 or 55.5 drops the whole report, its firmware included; an absent one is fine.
  if (battery !== undefined && !isWhole(battery, 0, 100)) return undefined;
  if (!isAbsentOrText(firmware, LONGEST_FIRMWARE)) return undefined;
  return present({ type: 'ringInfo', generation, battery, firmware });
}

function gestureConfigOf(message: StoredRecord, generation: string): RingEvent | undefined {
  const { configurationId, appliedConfigurationId } = message;
  const state = oneOf(GESTURE_STATES, message.state);
  // A malformed map counts as an absent one here, and costs the report only where the check
  // further down needs a map.
  const map = isRingGestureMap(message.map) ? message.map : undefined;
  if (!state || !isAbsentOrText(configurationId, LONGEST_CONFIGURATION_ID)) return undefined;
  if (!isAbsentOrText(appliedConfigurationId, LONGEST_CONFIGURATION_ID)) return undefined;
  // Nothing can be in force without saying what it is: "pending" with a malformed map passes
  // without it, "applied" with the same map is dropped.
  if (!map && (state === 'applied' || appliedConfigurationId)) return undefined;
  return present({
    type: 'ringGestureConfig',
    generation,
    state,
    map,
    configurationId,
    appliedConfigurationId,
  });
}

function gestureOf(
  { gesture, stream, configurationId }: StoredRecord,
  generation: string,
): RingEvent | undefined {
  // Unlike the press of phase 2, a gesture may carry the stream "0".
  if (!isWhole(gesture, 1, 4) || !isDecimal64(stream)) return undefined;
  if (!isAbsentOrText(configurationId, LONGEST_CONFIGURATION_ID)) return undefined;
  return present({ type: 'ringGesture', generation, gesture, stream, configurationId });
}

function endOf(message: StoredRecord, generation: string): RingEvent | undefined {
  const captureId = filledText(message.captureId);
  const integrity = oneOf(['verified', 'failed'], message.integrity);
  const id = filledText(message.id);
  // A failed end may lack the id; a verified one without it couldn't be matched to a dictation.
  if (!captureId || !integrity || (integrity === 'verified' && !id)) return undefined;
  return present({
    type: 'ringEnded',
    generation,
    captureId,
    integrity,
    id,
    error: filledText(message.error),
  });
}

function devicesOf({ devices, complete }: StoredRecord): RingEvent | undefined {
  if (!Array.isArray(devices) || devices.length > MOST_DEVICES) return undefined;
  // `complete` may be absent, and `onDevices` then takes the scan as finished; only an explicit
  // false says that it goes on.
  if (complete !== undefined && typeof complete !== 'boolean') return undefined;
  const found = devices.map(deviceOf);
  // One bad device drops the list with it. An empty list passes, as `every` is true of it, and so
  // clears the devices shown before.
  return found.every((device) => device !== undefined)
    ? present({ type: 'ringDevices', complete, devices: found })
    : undefined;
}

function deviceOf(value: unknown): FoundRing | undefined {
  const { id, name, rssi, mac } = recordOf(value);
  // The name may be empty, the id may not.
  if (typeof id !== 'string' || !id || typeof name !== 'string' || !isFiniteNumber(rssi)) return undefined;
  // A MAC that doesn't fit costs only itself, not the device: lower-case pairs joined by colons
  // are raised and kept, pairs joined by hyphens leave a device without `mac`.
  const address = typeof mac === 'string' ? mac.toUpperCase() : '';
  return MAC.test(address) ? { id, name, rssi, mac: address } : { id, name, rssi };
}

function isWhole(value: unknown, least: number, most: number): value is number {
  return typeof value === 'number' && Number.isInteger(value) && value >= least && value <= most;
}

function isDecimal64(value: unknown): value is string {
  // Each number has one spelling, "7" but not "007", so equal texts mean equal numbers. The
  // pattern runs first because `BigInt` throws on text that is no number. It allows 20 digits, as
  // many as 2^64 - 1 has; twenty nines match it and fail the comparison.
  return typeof value === 'string' && /^(?:0|[1-9]\d{0,19})$/.test(value) && BigInt(value) < 2n ** 64n;
}

function isAbsentOrText(value: unknown, longest: number): value is string | undefined {
  // Null isn't absent: it is refused, like an empty text.
  return value === undefined || (typeof value === 'string' && value !== '' && value.length <= longest);
}
