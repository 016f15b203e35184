/*
 * Checks which rows the tray holds, in which order, and when they leave it. Rows are sorted into
 * groups by threadTrayRows, plan steps are added by pendingTrayRows, and the folding helpers keep
 * departed entries in place for a while. The times are plain numbers or offsets from the fixture's
 * NOW, so no case depends on the clock. The pixel bounds of the tray are checked last.
 */
import { expect, it } from 'vitest';
import type { AgentConversationRow } from '../../../../main/conversation/threads/conversation-row.ts';
import { ago, NOW, plan, row } from '../../work.fixture.ts';
import { leavingAfter, withLeaving } from './folding.ts';
import {
  endedStep,
  entryKey,
  FINISHED_MS,
  nextDayEnd,
  pendingTrayRows,
  type TrayEntry,
  threadTrayRows,
} from './tray-entries.ts';
import { trayRoom } from './tray-room.ts';

/**
 * Holds the fixture row's default sessionId, so a row is a member unless its case names another
 * one.
 */
const MEMBERS = new Set(['thread']);

// The first matching group wins, so a row that needs the user stays there though it also runs and
// is offline. A thread keeps a finished row for strictly less than FINISHED_MS, while the
// account's tray goes by unread alone. A finishedAt that isn't text counts as infinitely long ago.
it.each<[Partial<AgentConversationRow>, thread?: string, account?: string]>([
  [{ needsYou: 1, running: true, offline: true }, 'needs', 'needs'],
  [{ running: true, paused: {} }, 'working', 'working'],
  [{ offline: true }, 'waiting', 'waiting'],
  [{ offline: true, provider: 'tovra' }, undefined, undefined],
  [{ finishedAt: ago(FINISHED_MS - 1) }, 'done', undefined],
  [{ finishedAt: ago(FINISHED_MS), unread: true }, undefined, 'done'],
  [{ finishedAt: 7 }, undefined, undefined],
  [{ sessionId: 'other', running: true }, undefined, 'working'],
])('%j is %s in a thread’s tray and %s in the account’s', (fields, thread, account) => {
  const groups = [MEMBERS, undefined].map((members) => threadTrayRows([row(fields)], members, NOW)[0]?.group);
  expect(groups).toEqual([thread, account]);
});

it('orders by group, and knows when the first finished row leaves', () => {
  const rows = [
    { finishedAt: ago(10) },
    { running: true },
    { finishedAt: ago(99) },
    { needsYou: 1 as const },
  ];
  const entries = threadTrayRows(
    rows.map((each, index) => row({ ...each, sessionId: `${index}` })),
    new Set('0123'),
    NOW,
  );
  // Keys are the indexes above: 3 needs the user, 1 runs, and 0 and 2 keep their given order
  // within the finished group.
  expect(entries.map(entryKey).join('')).toBe('3102');
  // Row 2 finished 99 ms ago, before row 0, so its day ends first.
  expect(nextDayEnd(entries)).toBe(NOW - 99 + FINISHED_MS);
});

it('has a row for each step of a running plan that no conversation stands for', () => {
  // A conversation hides a waiting step but not one that wasn't started, so steps 2 and 4 remain.
  // An after that names no step of the plan leaves the position undefined.
  const steps = [
    { status: 'queued' },
    { status: 'waiting', after: 's1' },
    { status: 'waiting', conversationId: 'a' },
    { status: 'not_started', conversationId: 'b', after: 'gone' },
  ];
  expect(pendingTrayRows([plan(steps), plan(steps, { status: 'stopped' })])).toMatchObject([
    { position: 2, state: 'waits', after: 1, title: '' },
    { position: 4, state: 'not_started', after: undefined },
  ]);
});

it('finds the step that ended in a conversation which no longer runs', () => {
  // Both plans point at the same conversation, so the search must go on past the completed step.
  const plans = ['completed', 'stopped'].map((status) =>
    plan([{ status, conversationId: 'thread' }], { id: status }),
  );
  expect(endedStep(row(), plans)?.plan.id).toBe('stopped');
  expect(endedStep(row({ running: true }), plans)).toBeUndefined();
});

it('keeps rows that left at their places until they have folded away or come back', () => {
  const list = (ids: string) =>
    [...ids].map((sessionId): TrayEntry => ({ kind: 'row', group: 'done', row: row({ sessionId }) }));
  const drawn = (ids: string, gone: ReturnType<typeof leavingAfter>) =>
    withLeaving(list(ids), gone)
      .map(({ entry, leaving }) => (leaving ? `(${entryKey(entry)})` : entryKey(entry)))
      .join('');
  // Brackets mark entries that are leaving. At 100, b is still folding and d has come back; by 250
  // the marks of b and d have run out, and only c, which has just left, is kept.
  const gone = leavingAfter([], list('abcd'), list('ac'), 0);
  expect(drawn('ac', gone)).toBe('a(b)c(d)');
  expect(drawn('ad', leavingAfter(gone, list('ac'), list('ad'), 100))).toBe('a(c)(b)d');
  expect(drawn('a', leavingAfter(gone, list('ac'), list('a'), 250))).toBe('a(c)');
});

// With 38 pixels of chrome and an edge of 12, 600 - 100 - 50 leaves 450, of which 40% is 180. A
// negative top counts as 0, and neither height drops below 40.
it.each([
  [100, 600, { rows: 180, open: 450 }],
  [-50, 500, { rows: 180, open: 450 }],
  [100, 249, { rows: 40, open: 99 }],
  [100, 120, { rows: 40, open: 40 }],
])('between %i and %i the rows may take %j', (top, bottom, room) => {
  expect(trayRoom(top, bottom, 38)).toEqual(room);
});
