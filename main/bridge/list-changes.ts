import { hash } from 'node:crypto';
import { turnOfOthers } from '../base/turn-of-others.ts';
import { optional, wholeNumber } from './checks/values.ts';
import { handle, type Later } from './handler.ts';
import { numberingRecords, packed, tellingChanges } from './rows-crossing.ts';

/** Answers of a whole list what differs from the edition that the page has. */
export function changesOf<Row extends object>(
  list: () => Later<Row[]>,
  markOf: (row: Row) => unknown = numberingRecords(),
) {
  const changes = tellingChanges(markOf);
  return handle(async (given: unknown) => {
    const edition = optional(given, (number) => wholeNumber(number, 0, 'edition'));
    return packed(changes(await list(), edition), turnOfOthers);
  });
}

const marks = new WeakMap<object, string>();

/** For lists whose rows may be made anew for each answer. A record that is answered again says the same. */
export function byContent(row: object): string {
  const mark = marks.get(row) ?? hash('sha1', JSON.stringify(row), 'base64');
  marks.set(row, mark);
  return mark;
}
