import { timeText } from '../../base/values/instants.ts';
import { textOf } from '../../base/values/stored-values.ts';
import { compareTexts } from '../../base/values/text.ts';

/** Sorts by an ISO time. Those without one come last, and equals keep their order. */
export function newestFirst<Item>(items: Iterable<Item>, timeOf: (item: Item) => unknown): Item[] {
  return Array.from(items, (item) => ({ item, time: textOf(timeOf(item)) ?? '' }))
    .sort((one, other) => compareTexts(other.time, one.time))
    .map(({ item }) => item);
}

/** The latest of some ISO times, and at least `since`. A damaged one would stay the latest for good. */
export function latestOf(since: string, times: readonly (string | undefined)[]): string {
  return times.reduce<string>(
    (latest, time = '') => (compareTexts(time, latest) > 0 && timeText(time)) || latest,
    since,
  );
}
