/**
 * Where the user is, as a clue for the product AI. A message never waits long for it: a recent position is used as it
 * is, and a reading that takes too long serves the next message. Nothing here fails.
 */
import type { Now, Schedule } from '../../base/schedule.ts';
import type { LocationAccess } from '../places.ts';
import type { LocationReader } from './location-readers.ts';
import type { LocationReading, UserLocation } from './location-reading.ts';

const REFRESH_AFTER_MS = 600_000;
/** The back end ignores a fix of this age. */
const SERVER_MAX_AGE_MS = 3_600_000;
const TURN_WAIT_MS = 1_500;

export interface MacLocationDeps {
  read: LocationReader;
  openSettings: () => Promise<unknown>;
  /** Off where access can be withdrawn without the application learning of it. */
  cacheReadings: boolean;
  now: Now;
  schedule: Schedule;
}

export interface MacLocation {
  /** Never asks the user for access. */
  forChat: () => Promise<UserLocation | undefined>;
  access: () => Promise<LocationAccess>;
  /** Asks for access, and shows the system's settings where it was denied. */
  turnOn: () => Promise<LocationAccess>;
  clear: () => void;
}

export function createMacLocation({
  read,
  openSettings,
  cacheReadings,
  now,
  schedule,
}: MacLocationDeps): MacLocation {
  let held: (LocationReading & { at: number }) | undefined;
  let reading: Promise<LocationReading> | undefined;
  let generation = 0;

  async function settle(result: Promise<LocationReading>): Promise<LocationReading> {
    const begun = generation;
    const { access, location } = await result.catch((): LocationReading => ({ access: 'unavailable' }));
    if (generation !== begun) return { access };
    const settled = { access, location: access === 'granted' ? location : undefined, at: now() };
    if (cacheReadings) held = settled;
    return settled;
  }

  function refresh(): Promise<LocationReading> {
    if (reading) return reading;
    const begun = settle(read(false)).finally(() => {
      if (reading === begun) reading = undefined;
    });
    reading = begun;
    return begun;
  }

  function inTime(): Promise<LocationReading | undefined> {
    return new Promise((resolve) => {
      const wait = schedule(() => resolve(held), TURN_WAIT_MS);
      void refresh().then(resolve).finally(wait.cancel);
    });
  }

  const ageOf = ({ capturedAt }: UserLocation) => now() - Date.parse(capturedAt);

  return {
    async forChat() {
      const age = held && (held.location ? ageOf(held.location) : now() - held.at);
      // The clock may have been set back since.
      const isFresh = age !== undefined && Math.abs(age) < REFRESH_AFTER_MS;
      const location = (isFresh ? held : await inTime())?.location;
      return location && ageOf(location) >= 0 && ageOf(location) < SERVER_MAX_AGE_MS ? location : undefined;
    },
    async access() {
      return (held && Math.abs(now() - held.at) < REFRESH_AFTER_MS ? held : await refresh()).access;
    },
    async turnOn() {
      const { access } = await settle(read(true));
      if (access === 'denied') await openSettings().catch(() => undefined);
      return access;
    },
    clear() {
      generation += 1;
      held = undefined;
      reading = undefined;
    },
  };
}
