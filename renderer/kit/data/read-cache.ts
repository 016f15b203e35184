/**
 * What the window has read so far, by key. A screen shows the remembered answer at once and reads again behind it.
 * A key names one answer for the whole window, so whoever uses a key knows the type of its answer.
 */
import type { LibraryChange } from '../../../main/library/library-change.ts';

export interface ReadCache {
  /** In the order of their last writing. */
  values: Map<string, unknown>;
  /** The long lists, of which only changes are read: these stay however much else is read. */
  lists: Map<string, unknown>;
  /** What is being read for everyone who wants it. */
  reads: Map<string, Flight>;
}

interface Flight {
  running: Promise<unknown>;
  /** The change that the read was started by. */
  cause?: LibraryChange;
  /** The read that begins when this one is over. */
  queued?: Promise<unknown>;
}

export const MEMORY_LIMIT = 200;

export function createReadCache(): ReadCache {
  return { values: new Map(), lists: new Map(), reads: new Map() };
}

export function remember(cache: ReadCache, key: string, value: unknown) {
  const { values } = cache;
  values.delete(key);
  values.set(key, value);
  const [oldest] = values.keys();
  if (values.size > MEMORY_LIMIT && oldest !== undefined) values.delete(oldest);
}

/** What a key's last read answered; nothing where it has no answer: an answer may itself say nothing. */
export function recall<Value>({ values }: ReadCache, key: string): { data: Value } | undefined {
  return values.has(key) ? { data: values.get(key) as Value } : undefined;
}

/** Nothing of one sign-in is left for the next, and nobody joins a read that it began. */
export function forgetReads(cache: ReadCache) {
  cache.values = new Map();
  cache.lists = new Map();
  cache.reads = new Map();
}

/** A screen opens, somebody wants it read now, or the core told of a change. */
export type ReadCause = 'open' | 'now' | LibraryChange;

/**
 * Reads for everyone who follows the key: however many screens and changes there are, one read runs and one waits
 * behind it. A change that comes during a read needs another, since the answer may be older than the change.
 */
export function sharedRead<Value>(
  cache: ReadCache,
  key: string,
  load: () => Promise<Value>,
  how: ReadCause,
): Promise<Value> {
  return join(cache.reads, key, load, how) as Promise<Value>;
}

function join(reads: ReadCache['reads'], key: string, load: () => Promise<unknown>, how: ReadCause) {
  const start = () => take(reads, key, load, how);
  const flight = how === 'now' ? undefined : reads.get(key);
  if (!flight) return start();
  if (flight.queued) return flight.queued;
  if (how === 'open' || how === flight.cause) return flight.running;
  flight.queued = flight.running.then(start, start);
  return flight.queued;
}

function take(reads: ReadCache['reads'], key: string, load: () => Promise<unknown>, how: ReadCause) {
  const flight: Flight = { running: load(), cause: typeof how === 'object' ? how : undefined };
  reads.set(key, flight);
  const land = () => {
    if (reads.get(key) === flight && !flight.queued) reads.delete(key);
  };
  flight.running.then(land, land);
  return flight.running;
}
