/*
 * Tries the proposal schemas on whole records from a fixture, changing a few fields at a time. The
 * cases concentrate on rules that span several fields or rows: which fields go together, unique
 * ids, and caps on rows and kept entries. Lists of refused variants are filtered by the accepting
 * helper, so a failing test shows the very variant that slipped through.
 */
import { describe, expect, test } from 'vitest';
import type { StoredRecord } from '../../base/values/stored-values.ts';
import { brief, fact, id, line, proposal } from '../proposals/proposal.fixture.ts';
import {
  BriefSchema,
  ProposalEditSchema,
  ProposalReviewSchema,
  StartProposalsSchema,
  TodoProposalCardSchema,
  TodoProposalSchema,
} from './proposal-schemas.ts';

describe('the back end', () => {
  // The fields overwrite those of the valid fixture, and an undefined one counts as left out,
  // since the optional fields accept it.
  const accepts = (fields: StoredRecord) => TodoProposalSchema.safeParse({ ...proposal, ...fields }).success;
  const acceptsBrief = (fields: StoredRecord) => BriefSchema.safeParse({ ...brief, ...fields }).success;

  test('takes a whole proposal, and none whose parts contradict each other', () => {
    const noriva = { by: 'noriva', where: undefined, mode: 'do' };
    expect([{}, noriva, { ...noriva, app: 'gmail' }].map(accepts)).toEqual([true, true, true]);
    expect(accepts({ basis: 'memory', basis_ref: { memory_id: '0123abcd' } })).toBe(true);
    // Each variant breaks a rule across fields, except the last, whose unknown key the strict
    // object refuses.
    const refused: StoredRecord[] = [
      { where: undefined },
      { by: 'codex', app: 'gmail' },
      { ...noriva, mode: 'plan' },
      { basis: 'memory', basis_ref: { event_id: 'e' } },
      { basis: 'picked', basis_ref: { event_id: 'e' } },
      { basis: 'named' },
      { colour: 'red' },
    ];
    expect(refused.filter(accepts)).toEqual([]);
  });

  test('takes a brief of normalized lines with ids of their own', () => {
    expect(
      acceptsBrief({
        facts: [
          { ...fact, id: 'f10' },
          { ...fact, id: `x-${id(4)}` },
        ],
      }),
    ).toBe(true);
    // The ids show that the letter belongs to the list and that numbers start at 1 without leading
    // zeros. The texts show that a line which normalizing would change is refused, not repaired.
    const refused: StoredRecord[] = [
      { needs_ok: [line('d1')] },
      { done_when: [line('n1')] },
      { done_when: [] },
      { facts: [{ ...fact, id: 'f0' }] },
      { facts: [{ ...fact, id: 'f01' }] },
      { task: 'Two  blanks' },
      { task: 'One at the end ' },
    ];
    expect(refused.filter(acceptsBrief)).toEqual([]);
  });

  test('takes no more rows than there is room for, and each proposal once', () => {
    // Ids start again at 0 in each group, which doesn't matter to the card: it limits how many
    // rows there are and doesn't compare them.
    const row = (count: number) => ({ proposal_id: id(count), item_id: id(count) });
    const rows = (count: number) => Array.from({ length: count }, (_, at) => row(at));
    const group = (count: number) => {
      const named = {
        session_id: id(1),
        title: 'Launch',
        purpose: 'Plan it',
        started_at: proposal.created_at,
      };
      return { ...named, others_need_you: 0, rows: rows(count) };
    };
    const card = (...groups: StoredRecord[]) => TodoProposalCardSchema.safeParse({ v: 1, groups }).success;
    // The first card has 4 + 2 = 6 rows, just the cap of a card. The second has 8, and the third
    // breaks the cap of 4 for one session.
    expect([card(group(4), group(2)), card(group(4), group(4)), card(group(5))]).toEqual([
      true,
      false,
      false,
    ]);

    const start = (...counts: number[]) =>
      StartProposalsSchema.safeParse({
        rows: counts.map((count) => ({ itemId: id(count), proposalId: id(count), rev: 0 })),
        via: 'tap',
      }).success;
    // In turn: two different proposals, one proposal twice, seven rows where six may go, and none
    // at all.
    expect([start(1, 2), start(1, 1), start(1, 2, 3, 4, 5, 6, 7), start()]).toEqual([
      true,
      false,
      false,
      false,
    ]);
  });

  test('keeps at most four entries of a review, all of them the user’s own', () => {
    // A kept entry needs its row, and its ref starts with moment: so that it may go without a
    // title.
    const entry = (at: number, fields: StoredRecord = {}) => ({
      ref: `moment:${at}`,
      doer: 'you',
      clues: [],
      why: 'You said so.',
      kept: true,
      row: { title: 'Launch', by: 'codex', mode: 'plan' },
      ...fields,
    });
    const review = (...entries: StoredRecord[]) =>
      ProposalReviewSchema.safeParse({ v: 1, title: 'Launch', entries }).success;
    expect(review(...[1, 2, 3, 4].map((at) => entry(at)))).toBe(true);
    // Five entries are well within the 20 of a review; it is the fifth kept one that is refused.
    expect(review(...[1, 2, 3, 4, 5].map((at) => entry(at)))).toBe(false);
    expect(review(entry(1, { doer: 'someone_else' }))).toBe(false);
    expect(review(entry(1, { not_kept: 'over_cap' }))).toBe(false);
  });

  test('bounds the raw texts of an edit by their UTF-16 units', () => {
    const accepts = (task: string) => ProposalEditSchema.safeParse({ task }).success;
    // An emoji takes two UTF-16 units, so 480 of them make 960, exactly four times the 240 of a
    // task, and 481 make 962.
    expect([accepts('🙂'.repeat(480)), accepts('🙂'.repeat(481))]).toEqual([true, false]);
  });
});
