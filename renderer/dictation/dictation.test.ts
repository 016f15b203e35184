/*
 * Checks the plain functions behind the dictation page: which spoken words count as dropped, how
 * rows fall into days, how a length is worded and what a row's menu offers. They are called
 * directly with made-up rows, so no component is drawn. The expected labels are English.
 */
import { describe, expect, test } from 'vitest';
import type { DictationHistoryRow } from '../../main/dictation/dictation-history.ts';
import { diffWords } from './detail/spoken-words.ts';
import { factLength, groupByDay, rowMenu } from './dictation-words.ts';

/**
 * Raw and delivered text are equal and no audio is kept, so this row by itself offers neither the
 * original nor a retry. The tests override just what they are about.
 */
const ROW: DictationHistoryRow = {
  id: 'a',
  startedAt: 0,
  endedAt: 0,
  source: 'mic',
  trigger: 'hold',
  raw: 'hello',
  text: 'hello',
  inserted: true,
  status: 'inserted',
  cleanup: 'light',
  hasAudio: false,
  audioUntil: null,
  durationMs: 1000,
  words: 1,
  timings: {},
};

describe('what the clean-up dropped', () => {
  // The third column is all dropped pieces joined. "going to" is only in the delivered text and so
  // isn't told, and the lone dash has no key to compare, so its absence isn't a dropped word.
  test.for([
    ['um I think so', 'I think so.', 'um '],
    ['the the cat', 'the cat', 'the '],
    ['gonna go', 'going to go', 'gonna '],
    ['Hello, world', 'hello world!', ''],
    ['so — fine', 'so fine', ''],
    ['今日はいい天気ですね', '今日はいい天気です', 'ね'],
    ['all of it', '', 'all of it'],
  ])('%s → %s', ([raw = '', delivered = '', dropped]) => {
    const pieces = diffWords(raw, delivered);
    expect(pieces.flatMap(({ text, removed }) => (removed ? [text] : [])).join('')).toBe(dropped);
    // Kept and dropped pieces together must give back the spoken text to the character, blanks
    // included.
    expect(pieces.map(({ text }) => text).join('')).toBe(raw);
  });

  test('equal words match as early as they can', () => {
    expect(diffWords('the the cat', 'the cat')).toEqual([
      { text: 'the ', removed: false },
      { text: 'the ', removed: true },
      { text: 'cat', removed: false },
    ]);
  });
});

test('a day is a run of rows: one that ran over midnight parts it', () => {
  // Months count from 0, so 4 is May. The times are local, as are the days they are sorted into.
  const at = (day: number, hour: number) => new Date(2026, 4, day, hour).getTime();
  const rows = [at(12, 9), at(12, 0), at(11, 23), at(12, 0), at(2, 8)].map((startedAt, place) => ({
    ...ROW,
    id: String(place),
    startedAt,
  }));
  const groups = groupByDay(rows, new Date(2026, 4, 12, 10));
  // Row 2 began at 23:00 the day before but stands between two rows of the 12th, so "Today" comes
  // twice.
  expect(groups.map(({ label, rows }) => [label, rows.map(({ id }) => id).join('')])).toEqual([
    ['Today', '01'],
    ['Yesterday', '2'],
    ['Today', '3'],
    ['Sat, May 2', '4'],
  ]);
});

test.for([
  [400, 0, '1s'],
  [75_000, 1, '1m 15s · 1 word'],
  [60_000, 20, '1m 0s · 20 words'],
] as const)('%d ms with %d words', ([durationMs, words, fact]) => {
  // 400 ms rounds to 0 seconds and is raised to 1. No words leaves out the second half.
  expect(factLength({ durationMs, words })).toBe(fact);
});

test('the menu offers what the dictation still has', () => {
  // A separator has no id and shows up as a dash.
  const idsOf = (row: Partial<DictationHistoryRow>) =>
    rowMenu({ ...ROW, ...row }).map((item) => ('id' in item ? item.id : '-'));
  expect(idsOf({})).toEqual(['paste-again', 'copy', '-', 'delete']);
  expect(idsOf({ raw: 'um hello', hasAudio: true })).toEqual([
    'paste-again',
    'copy',
    'use-original',
    'retry',
    '-',
    'delete',
  ]);
  // Raw text remains, but without delivered text it doesn't count as cleaned. Deleting is all that
  // is left, with no separator above it.
  expect(idsOf({ text: '', status: 'failed' })).toEqual(['delete']);
});
