/*
 * Checks changes of the dictation settings and queries of the history. A patch is handed on whole
 * or refused; a query is built anew from its two optional fields.
 */
import { present, recordOf } from '../../conversation/values/stored-values.ts';
import type { HistoryQuery } from '../../dictation/dictation-history.ts';
import { type DictationPrefs, isPrefsPatch } from '../../dictation/dictation-prefs.ts';
import { fail, matching, optional, wholeNumber } from './values.ts';

export function prefsPatch(value: unknown): Partial<DictationPrefs> {
  return isPrefsPatch(value) ? value : fail('dictation settings');
}

/** The end time of the last row that the page has, and its id. */
const CURSOR = /^\d{1,16}:[0-9a-f-]{8,64}$/i;

export function historyQuery(value: unknown): HistoryQuery {
  const query = recordOf(value);
  const limit = optional(query.limit, (given) => wholeNumber(given, 1, 'limit', 200));
  // "1700000000000:0a1b2c3d" fits: thirteen digits, a colon and the least number of id characters,
  // eight.
  const cursor = optional(query.cursor, (given) => matching(given, CURSOR, 'cursor'));
  return present<HistoryQuery>({ cursor, limit });
}
