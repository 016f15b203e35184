/**
 * What pages report of how results reach the user, checked field by field: only these facts may leave the
 * computer, and none beside them.
 */
import { isUuid } from '../../base/identifiers.ts';
import { recordOf, type StoredRecord } from '../../base/values/stored-values.ts';
import type { ClockProbe, CoreUsageObservation } from './page-records.ts';

/**
 * A test also gets the whole observation, for fields that are valid only in relation to others.
 */
type Test = (value: unknown, observation: StoredRecord) => boolean;
type Fields = Readonly<Record<string, Test>>;

/**
 * Zero passes; NaN, infinity and numbers written as strings don't.
 */
const isTime: Test = (value) => typeof value === 'number' && Number.isFinite(value) && value >= 0;
const isOneOf =
  (...words: string[]): Test =>
  (value) =>
    typeof value === 'string' && words.includes(value);
const isPlatform = isOneOf('macos', 'windows');

const COMMON: Fields = { eventId: isUuid, clockId: isUuid, occurredAtMs: isTime, monotonicMs: isTime };

/**
 * A map finds only the kinds listed here. A plain object would also answer to inherited names such
 * as `constructor`.
 */
const KINDS = new Map<unknown, { fields: Fields; refusal: string }>([
  [
    'input',
    {
      fields: { inputId: isUuid, feature: isOneOf('ask'), source: isOneOf('desktop') },
      refusal: 'Invalid core input.',
    },
  ],
  ['link', { fields: { inputId: isUuid, relatedInputId: isUuid }, refusal: 'Invalid core link.' }],
  [
    'visible',
    {
      fields: {
        resultKind: isOneOf('transcript', 'summary', 'answer'),
        resultId: isUuid,
        resultVersion: isUuid,
        phase: isOneOf('first_content', 'ready_result'),
        platform: isPlatform,
      },
      refusal: 'Invalid core visibility.',
    },
  ],
  [
    'feedback_shown',
    {
      fields: { resultId: isUuid, resultVersion: isUuid, platform: isPlatform },
      refusal: 'Invalid feedback visibility.',
    },
  ],
  [
    'clock_anchor',
    {
      fields: {
        probeId: isUuid,
        sentMonotonicMs: isTime,
        // The receipt can't come before the sending, and it must be the moment of the observation
        // itself. Sent at 4 and received at 5 passes with `monotonicMs` 5, and fails with 6.
        receivedMonotonicMs: (received, { sentMonotonicMs, monotonicMs }) =>
          isTime(received, {}) && Number(received) >= Number(sentMonotonicMs) && received === monotonicMs,
      },
      refusal: 'Invalid clock receipt.',
    },
  ],
]);

/**
 * The kind's own fields are tested first, so a fault there gives the kind's own message. An
 * unknown kind, a bad common field or a surplus field gives the general one. The object is
 * returned as it came, not copied.
 */
export function desktopCoreEvent(value: unknown): CoreUsageObservation {
  const observation = recordOf(value);
  const kind = KINDS.get(observation.kind);
  if (kind && !holds(observation, kind.fields)) throw new Error(kind.refusal);
  if (!kind || !isObservation(observation, kind.fields)) throw new Error('Invalid core observation.');
  return observation;
}

function isObservation(
  observation: StoredRecord,
  fields: Fields,
): observation is CoreUsageObservation & StoredRecord {
  return (
    holds(observation, COMMON) &&
    hasOnly(observation, ['kind', ...Object.keys(COMMON), ...Object.keys(fields)])
  );
}

/**
 * A probe has no `kind`, and one that carries it is refused as having a surplus field.
 */
const PROBE: Fields = { probeId: isUuid, clockId: isUuid, sentMonotonicMs: isTime };

export function coreClockProbe(value: unknown): ClockProbe {
  const probe = recordOf(value);
  if (!isClockProbe(probe)) throw new Error('Invalid clock probe.');
  return probe;
}

function isClockProbe(probe: StoredRecord): probe is ClockProbe & StoredRecord {
  return holds(probe, PROBE) && hasOnly(probe, Object.keys(PROBE));
}

/**
 * Goes through the expected fields, not the record's, so a missing one reaches its test as
 * undefined.
 */
function holds(record: StoredRecord, fields: Fields): boolean {
  return Object.entries(fields).every(([name, test]) => test(record[name], record));
}

/**
 * The other direction: a name that nobody expects, such as `text`, makes the whole record fail
 * instead of being stripped.
 */
function hasOnly(record: StoredRecord, names: readonly string[]): boolean {
  return Object.keys(record).every((name) => names.includes(name));
}
