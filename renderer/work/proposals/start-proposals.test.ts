import { expect, test } from 'vitest';
import type { ProposalRow } from '../../../main/library/todos/todo-proposals.ts';
import { fakeBridge, later } from '../../kit/page.fixture.ts';
import { editLocally, localEdits } from './editing/local-proposals.ts';
import { peekSheet, sheetOf } from './editing/sheet-controller.ts';
import { proposal } from './proposals.fixture.ts';
import { type StartRow, startProblem, startRows } from './start-proposals.ts';

/** A new proposal, and a back end that starts it unless it has a refusal. */
function offer(refusal?: { code: string; editCode?: string }) {
  const proposalId = crypto.randomUUID();
  const sent: ProposalRow[] = [];
  const { api } = fakeBridge({
    'library.startProposals'(rows: ProposalRow[]) {
      sent.push(...rows);
      return refusal
        ? { started: [], refused: [{ proposalId, ...refusal }] }
        : { started: rows, refused: [] };
    },
  });
  const start = async (more: Pick<StartRow, 'edits'> = {}) =>
    startProblem(await startRows(api, [{ proposalId, rev: 0, cardEventId: 'card', ...more }]));
  return { proposalId, sent, start };
}

function changeDoer(proposalId: string) {
  const saving = later<number>();
  sheetOf(proposalId).setTransport(() => saving.promise);
  sheetOf(proposalId).submit({ type: 'edit', edit: { by: 'noriva' } });
  return saving;
}

test('Send in the card waits for the user’s own edit, and names the revision that it made', async () => {
  const { proposalId, sent, start } = offer();
  const change = changeDoer(proposalId);
  const started = start();
  change.answer(1);
  expect(await started).toBeUndefined();
  expect(sent).toEqual([{ proposalId, rev: 1, cardEventId: 'card' }]);
  expect(peekSheet(proposalId)).toBeUndefined();
});

test('a proposal that only the card carries goes at its offered revision, with its edits', async () => {
  const { proposalId, sent, start } = offer();
  editLocally(proposal({ id: proposalId }), { task: 'Mine' });
  sheetOf(proposalId).dispatch({ type: 'listRead', list: 'limits', lines: [], rev: 1 });
  await start({ edits: localEdits(proposalId) });
  expect(sent).toEqual([{ proposalId, rev: 0, cardEventId: 'card', edits: [{ task: 'Mine' }] }]);
  expect(localEdits(proposalId)).toEqual([]);
});

test('a refused doer stops only the start that was waiting for it', async () => {
  const { proposalId, sent, start } = offer();
  const change = changeDoer(proposalId);
  const waiting = start();
  change.fail(new Error('No.'));
  expect(await waiting).toBe('A change wasn’t saved. Save it or undo it, then start.');
  expect(sent).toEqual([]);
  expect(await start()).toBeUndefined();
  expect(sent).toHaveLength(1);
});

test.for([
  [{ code: 'stale' }, 'This changed. Take another look, then start it.'],
  [{ code: 'invalid_edit', editCode: 'no_done_when' }, 'Keep at least one thing you’ll get.'],
  [{ code: 'invalid_edit', editCode: 'constructor' }, 'Couldn’t apply your change.'],
  [{ code: 'of_a_later_back_end' }, 'Couldn’t start this. Try again.'],
] as const)('a start refused with %j keeps the edits and says why', async ([refusal, text]) => {
  const { proposalId, start } = offer(refusal);
  editLocally(proposal({ id: proposalId }), { task: 'Mine' });
  expect(await start({ edits: localEdits(proposalId) })).toBe(text);
  expect(localEdits(proposalId)).toHaveLength(1);
});
