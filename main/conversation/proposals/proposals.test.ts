/*
 * Checks the readers of stored proposals together with the brief that is composed from them. Most
 * cases start from the shared fixture, replace a few fields, and pass through proposalOf before
 * composeBrief, so a brief is tested on what the reader lets through and not on raw data. The
 * later cases damage one part at a time to show how far the loss reaches: a field, a row, a group
 * or the whole record.
 */
import { describe, expect, test } from 'vitest';
import type { StoredRecord } from '../../base/values/stored-values.ts';
import { normalizeLine } from '../../base/values/text.ts';
import { attribution, composeBrief, formatMoment } from './hand-off-brief.ts';
import { brief, line, proposal } from './proposal.fixture.ts';
import { proposalCardOf, proposalOf, proposalRunOf, type TodoProposal } from './proposals.ts';

/**
 * The fields replace whole top-level values, so a test that changes one part of the brief has to
 * spread the rest of it in again. Throwing keeps a refused proposal from passing for an empty
 * result.
 */
function stored(fields: StoredRecord = {}): TodoProposal {
  const read = proposalOf({ ...proposal, ...fields });
  if (!read) throw new Error('no proposal');
  return read;
}

function briefText(fields: StoredRecord = {}): string {
  const composed = composeBrief(stored(fields));
  return composed.ok ? composed.text : composed.code;
}

describe('the brief', () => {
  test('of a plan holds what was said, when, and the rules', () => {
    // The fixture's needs_ok and limits are empty, so their headings must not appear. With a
    // single meeting, the fact's 725,000 ms joins the anchor's 130,000 ms as moments 12:05 and
    // 2:10, in rising order.
    expect(briefText()).toMatchInlineSnapshot(`
      "Write the launch email.
      Plans first: read what you need and change nothing. End with a plan the user can approve: what you will change, and how you will check it.

      Background:
      - Launch moved to May 3. (Speaker 1, 12:05)

      Done when:
      - The email is ready to review.

      Sources:
      - noriva://session/0198c5a0-0000-7000-8000-000000000003 (moments at 2:10, 12:05)
      Open these with the noriva tools.

      Rules:
      - Without the user’s OK for this task, don’t send, publish, share, buy or delete anything; prepare it for the user instead.
      - Check first. If what you find doesn’t match this, or you would have to guess, stop and message Noriva (or ask in this chat) before changing anything."
    `);
  });

  test('for the product AI has one rule more, and its own sources', () => {
    // With two meetings the fact's time can't be assigned to either, so the first shows its own
    // anchor alone (1 ms reads as 0:00) and the second shows no moments.
    const sessions = [{ session_id: 'a', anchor_at_ms: 1 }, { session_id: 'b' }];
    const source = { sessions, files: ['f'], sources_only: true };
    const text = briefText({ by: 'noriva', where: undefined, mode: 'do', source });
    expect(text).toContain(
      '- noriva://session/a (moments at 0:00)\n- noriva://session/b\n- noriva://file/f\nOpen these with the noriva tools.\nUse only these sources.',
    );
    expect(text).toMatch(/- Show the user the exact message before anything is sent\.$/);
    expect(text).not.toContain('Plans first');
  });

  test('of another version is unknown', () => {
    // The version is changed after reading, because proposalOf would already refuse version 2 and
    // composeBrief would never see it.
    expect(composeBrief({ ...stored(), v: 2 })).toEqual({ ok: false, code: 'unsupported_version' });
  });
});

test('moments read as a clock, and only whole ones are moments', () => {
  expect([59_999, 3_600_000, 36_000_000].map(formatMoment)).toEqual(['0:59', '1:00:00', '10:00:00']);
  // The fraction and the negative number are no moments, and an empty speaker adds no name, so
  // nothing is left to put in parentheses.
  expect([1500.5, -1, undefined, 42_000].map((at_ms) => attribution({ speaker: '', at_ms }))).toEqual([
    '',
    '',
    '',
    ' (0:42)',
  ]);
  expect(normalizeLine('  a\u00a0\tb\n c  ')).toBe('a b c');
});

describe('a stored proposal', () => {
  test.each<[string, StoredRecord]>([
    ['an agent without a place', { where: { device_id: 'mac' } }],
    ['another version', { v: 2 }],
    ['no task', { brief: { ...brief, task: '' } }],
    ['a damaged line', { brief: { ...brief, done_when: [line('d1'), { id: 'd2' }] } }],
  ])('with %s is none', (_, fields) => {
    expect(proposalOf({ ...proposal, ...fields })).toBeUndefined();
  });

  test('keeps fields of its own and loses those of its brief', () => {
    const sessions = [{ session_id: 's', anchor_at_ms: 'soon' }, {}];
    const read = stored({
      app: 'gmail',
      brief: { ...brief, tone: 'calm' },
      source: { kind: 'todo', sessions },
    });
    expect(read).toMatchObject({ app: 'gmail', owner: proposal.owner });
    // The strict comparison also fails on keys that hold undefined, so absent optional fields must
    // be left out altogether.
    expect(read.brief).toStrictEqual(brief);
    expect(read.source).toStrictEqual({ kind: 'todo', sessions: [{ session_id: 's' }] });
  });

  test('takes its row along when it is damaged, and its group with the last row', () => {
    const group = { session_id: 's', title: 'Launch', started_at: '' };
    const row = { proposal_id: 'p', item_id: 'i' };
    // This inline proposal has a known version but no id, title or anything else that proposalOf
    // asks for.
    const damaged = { ...row, inline: { v: 1 } };
    const card = (...groups: StoredRecord[]) => proposalCardOf({ v: 1, groups });
    expect(card({ ...group, rows: [damaged] })).toBeUndefined();
    expect(card({ ...group, rows: [damaged, row] }, { ...group, rows: [] })).toStrictEqual({
      v: 1,
      groups: [
        { ...group, others_need_you: 0, rows: [row] },
        { ...group, others_need_you: 0, rows: [] },
      ],
    });
    expect(proposalRunOf({ proposal_id: 'p', rev: 0, status: 'done' })).toBeUndefined();
  });
});
