import { timeText } from '../../base/values/instants.ts';
import { numberOf, oneOf, present, recordOf } from '../../base/values/stored-values.ts';
import { LOCATION_ACCESS, type LocationAccess } from '../places.ts';

export interface UserLocation {
  latitude: number;
  longitude: number;
  /** ISO time of the fix. */
  capturedAt: string;
  accuracyMeters?: number;
}

export interface LocationReading {
  access: LocationAccess;
  location?: UserLocation;
}

/** Reads what a program printed. Only its last line counts, since it may report its progress before. */
export function parseReading(output: string): LocationReading {
  const reading = recordOf(JSON.parse(output.trim().split('\n').at(-1) ?? ''));
  const access = oneOf(LOCATION_ACCESS, reading.access);
  if (!access) throw new Error('Unreadable location reading');
  return present({ access, location: locationOf(reading.location) });
}

function locationOf(value: unknown): UserLocation | undefined {
  const fix = recordOf(value);
  const latitude = degrees(fix.latitude, 90);
  const longitude = degrees(fix.longitude, 180);
  const capturedAt = timeText(fix.capturedAt);
  if (latitude === undefined || longitude === undefined || !capturedAt) return undefined;
  return present({ latitude, longitude, capturedAt, accuracyMeters: numberOf(fix.accuracyMeters) });
}

function degrees(value: unknown, most: number): number | undefined {
  return typeof value === 'number' && Math.abs(value) <= most ? value : undefined;
}
