/*
 * Checks how the stored items of a turn become the rows under a reply, and how their diffs add up
 * to changed files. Most cases build plain stored records, which pass through toItem before they
 * reach itemSteps or editedFiles, so the reading of stored fields is tested along with the result.
 * Decisions and file names are tested directly on decisionRow and stepFile, since their outcome
 * depends on a few fields alone.
 */
import { describe, expect, test } from 'vitest';
import type { StoredRecord } from '../../base/values/stored-values.ts';
import { type FileDiff, type TurnItem, toItem } from '../events/turn-item.ts';
import { changeTotals, editedFiles } from './edited-files.ts';
import { decisionRow, itemSteps, stepFile } from './reply-step.ts';

/**
 * Gives each record an id by its position, i0 and on, and the status "completed". The record's own
 * fields are spread last, so a case can replace both. A record that toItem gives nothing for is
 * left out.
 */
function items(...stored: StoredRecord[]): TurnItem[] {
  return stored.flatMap((fields, at) => toItem({ id: `i${at}`, status: 'completed', ...fields }) ?? []);
}
/**
 * The first argument fills the nested tool, the second the item around it, such as its id or
 * status.
 */
const tool = (fields: StoredRecord, item: StoredRecord = {}) => ({
  type: 'tool',
  tool: { title: '', ...fields },
  ...item,
});
const notice = (fields: StoredRecord, item: StoredRecord = {}) => ({
  type: 'notice',
  notice: { text: 'Words', ...fields },
  ...item,
});
/**
 * Each diff adds one line and removes two unless told otherwise, so the totals show how many diffs
 * were counted.
 */
const diff = (path: string, fields: Partial<FileDiff> = {}) => ({
  diff: { path, diff: '', added: 1, removed: 2, ...fields },
});

// Undefined stands for no row at all. The two tools with three places differ in their title: the
// one that already ends with "a and 2 more" gets no detail, or the places would be read twice. A
// plan's entry without a status comes out as pending, and a steered message whose source is "ring"
// marks both the row and its message.
test.each<[string, StoredRecord, StoredRecord | undefined]>([
  ['the sum of changes', tool({}, { id: 'turn-changes' }), undefined],
  ['files outside', notice({ code: 'outside' }, { id: 'outside-files' }), undefined],
  [
    'a tool at several places',
    tool({ title: 'Moved', toolKind: 'move', locations: ['a', 'b', 'c'] }, { status: 'pending' }),
    { title: 'Moved', detail: 'a and 2 more', status: 'running', kind: 'edit' },
  ],
  [
    'a tool that names its places',
    tool({ title: 'Read a and 2 more', locations: ['a', 'b', 'c'] }),
    { title: 'Read a and 2 more', status: 'done', kind: 'other' },
  ],
  [
    'a plan under way',
    {
      type: 'plan',
      status: 'in_progress',
      plan: { entries: [{ content: 'a', status: 'completed' }, { content: 'b' }] },
    },
    {
      title: 'Plan',
      detail: '1 of 2 done',
      status: 'running',
      kind: 'other',
      entries: [
        { content: 'a', status: 'completed' },
        { content: 'b', status: 'pending' },
      ],
    },
  ],
  [
    'words on their way into the turn',
    notice(
      { code: 'steered', message: { messageId: 'm', at: 'now', source: 'ring' } },
      { status: 'pending' },
    ),
    {
      title: 'Words',
      status: 'pending',
      you: true,
      at: 'now',
      ring: true,
      message: { messageId: 'm', at: 'now', ring: true },
    },
  ],
  ['a retry', notice({ code: 'retrying' }, { status: 'failed' }), { title: 'Words', status: 'failed' }],
])('the row of %s', (_, stored, expected) => {
  // The strict comparison also fails on a key that is present but undefined, so a row must leave
  // out the fields it has no value for.
  expect(itemSteps(items(stored))).toStrictEqual(expected ? [{ id: 'i0', ...expected }] : []);
});

describe('the row of a decision', () => {
  const decision = { requestId: 'r', kind: 'permission' } as const;

  // An empty list of answers falls back to the notice's words. A note shows only when the request
  // was sent back, not when it was denied, and a decision on the Mac names no place.
  test.each([
    [{ outcome: 'answered', answers: { q1: ['Tomorrow'], q2: ['Slack'] } }, 'You chose Tomorrow and Slack'],
    [{ outcome: 'answered', answers: { q1: [] } }, 'Words'],
    [{ outcome: 'allowed', grant: 'conversation', surface: 'mac' }, 'Allowed for this conversation'],
    [
      { outcome: 'sent_back', note: 'Shorter', surface: 'phone' },
      'Words | Shorter · on your iPhone | declined',
    ],
    [{ outcome: 'denied', note: 'Shorter', surface: 'voice' }, 'Words | by voice | declined'],
  ] as const)('%j reads “%s”', (fields, expected) => {
    const { title, detail, status } = decisionRow('Words', { ...decision, ...fields });
    expect([title, detail, status === 'done' ? undefined : status].filter(Boolean).join(' | ')).toBe(
      expected,
    );
  });
});

describe('the file that a row names', () => {
  // An empty folder is the shared folder itself, while an undefined one gives no file. Diffs
  // decide before the title does, and name a file only if they all agree on one inside the folder.
  // Dots are dropped before the path is judged: ".//etc/passwd" becomes "/etc/passwd", which is
  // absolute, while "docs\.\notes.md" becomes "docs/notes.md".
  test.each<[string, string | undefined, FileDiff[], string | undefined]>([
    ['Edited src/app.txt', 'web', [diff('src/app.txt').diff], 'web/src/app.txt'],
    ['Edited src/app.txt', 'web', [diff('a').diff, diff('b').diff], undefined],
    ['Edited src/app.txt', 'web', [diff('a', { outside: true }).diff], undefined],
    ['Read notes.md', '', [], undefined],
    ['Read docs\\.\\notes.md', '', [], 'docs/notes.md'],
    ['Read .//etc/passwd', '', [], undefined],
    ['Read ./C:/Windows/win.ini', '', [], undefined],
    ['Read …/notes.md', '', [], undefined],
    ['Read a/b → c/d', '', [], undefined],
    ['Read', '', [], undefined],
    ['Ran a/b', '', [], undefined],
    ['Read a/b', undefined, [], undefined],
    ...['../x', '/abs', './/etc', '~/x', 'C:x', 'a/'].map((folder): [string, string, [], undefined] => [
      'Read a/b',
      folder,
      [],
      undefined,
    ]),
    ...['Read a/../b', 'Read /etc/x', 'Read file:a/b', 'Read a/b/'].map(
      (title): [string, string, [], undefined] => [title, '', [], undefined],
    ),
  ])('“%s” in %s, with %j', (title, folder, diffs, inShared) => {
    expect(stepFile('read', title, diffs, folder)?.inShared).toBe(inShared);
  });
});

// The failed edit of "c" and the item with the id of the turn's summed changes must not count. The
// last edit has places but no diff, so it matters only when locations are asked for.
test('a turn’s files are counted once each, from what was completed', () => {
  const turn = items(
    tool({ toolKind: 'edit', content: [diff('a'), diff('b', { new: true })] }),
    tool({ toolKind: 'edit', content: [diff('a')] }),
    tool({ toolKind: 'edit', content: [diff('c')] }, { status: 'failed' }),
    tool({ toolKind: 'edit', content: [diff('d')] }, { id: 'turn-changes' }),
    tool({ toolKind: 'edit', locations: ['a', 'toString'] }),
  );
  const files = editedFiles(turn);
  // Two diffs of "a" add up to 2 added and 4 removed. Files stand in the order in which they were
  // first met.
  expect(files.map(({ path, added, removed, diffs }) => [path, added, removed, diffs.length])).toEqual([
    ['a', 2, 4, 2],
    ['b', 1, 2, 1],
  ]);
  expect(files[1]?.new).toBe(true);
  expect(changeTotals(files)).toEqual({ added: 3, removed: 6 });
  // "a" keeps its 2 added lines when a location names it again, while "toString" enters with zero.
  // That name also shows that files aren't looked up among an object's inherited members.
  expect(editedFiles(turn, { withLocations: true }).map(({ path, added }) => [path, added])).toEqual([
    ['a', 2],
    ['b', 1],
    ['toString', 0],
  ]);
});
