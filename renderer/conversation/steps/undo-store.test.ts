/*
 * Runs one undo per outcome and checks what a step's row reads from the store: the working state
 * while the answer is pending, then the line to show and whether the undo may be tried again.
 */
import { expect, test } from 'vitest';
import type { ChangeUndoResult } from '../../../main/agents/messages/change-undo.ts';
import { canUndo, type StepLine, undoChange, undoLine, undoStateOf } from './undo-store.ts';

const title = 'Edited a.md';

// The empty `path` in the first row falls back to the step's own, hence a.md. Refusals are answers
// and end the matter; the two rejections leave a retry open.
test.for<[ChangeUndoResult | Error, StepLine, boolean]>([
  [{ status: 'ok', kind: 'restored', path: '' }, { title: 'Undone', detail: 'a.md restored' }, false],
  [{ status: 'ok', kind: 'deleted', path: 'b.md' }, { title: 'Undone', detail: 'b.md deleted' }, false],
  [{ status: 'refused', code: 'already_undone' }, { title, detail: 'Already undone' }, false],
  [new Error('Studio is offline.'), { title, detail: 'Studio is offline.', alert: true }, true],
  [new Error(''), { title, detail: "Couldn't undo it. Try again.", alert: true }, true],
])('an undo that comes to %o', async ([outcome, line, mayTryAgain]) => {
  // The store outlives a case, so each takes a fresh id.
  const checkpointId = crypto.randomUUID();
  const step = {
    id: 'step',
    title,
    status: 'done',
    undo: { checkpointId, deviceId: 'studio', path: 'a.md' },
  } as const;
  const undoing = undoChange(checkpointId, () =>
    outcome instanceof Error ? Promise.reject(outcome) : Promise.resolve(outcome),
  );
  // Holds before the await because `undoChange` sets this state synchronously.
  expect(undoStateOf(checkpointId)).toEqual({ status: 'working' });
  await undoing;
  expect(undoLine(step, undoStateOf(checkpointId))).toEqual(line);
  expect(canUndo(undoStateOf(checkpointId))).toBe(mayTryAgain);
});
