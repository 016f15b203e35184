import { expect, test } from 'vitest';
import { brief, id, line } from '../../../../main/conversation/proposals/proposal.fixture.ts';
import type { TodoProposal } from '../../../../main/conversation/proposals/proposals.ts';
import type { ProposalEdit } from '../../../../main/library/todos/todo-proposals.ts';
import { editedProposal, editLocally, localEdits } from '../editing/local-proposals.ts';
import { NORIVA, proposal } from '../proposals.fixture.ts';
import { applyProposalEdit, editRefusalText } from './edit-rules.ts';

const NOW = '2026-03-10T12:00:00Z';
const where = { device_id: 'mac', folder_id: 'docs' };
const full = { brief: { ...brief, limits: [line('l1'), line('l2')] } };
const limit = (text: string, lineId = `x-${id(9)}`): ProposalEdit => ({
  addLine: { list: 'limits', id: lineId, text },
});

function edited(current: TodoProposal, edit: ProposalEdit) {
  const result = applyProposalEdit(current, edit, NOW);
  if (!result.ok) throw new Error(result.code);
  return result.proposal;
}

test.for<[code: string, ProposalEdit, Partial<TodoProposal>?]>([
  ['missing_place', { by: 'codex' }],
  ['invalid_route', { by: 'noriva', where }],
  ['invalid_route', { mode: 'plan' }, NORIVA],
  ['invalid_route', { app: 'gmail' }],
  ['empty_line', { setLine: { id: 'd1', text: ' \n\u3000' } }],
  ['line_too_long', { setLine: { id: 'f1', text: 'a'.repeat(201) } }],
  ['line_too_long', { task: '🌊'.repeat(241) }],
  ['unknown_line', { setLine: { id: 'd9', text: 'Rope' } }],
  ['unknown_line', { removeLines: ['f1', 'd9'] }],
  ['no_done_when', { removeLines: ['d1'] }],
  ['unknown_line', limit('', `x-${crypto.randomUUID()}`), full],
  ['empty_line', limit(''), full],
  ['too_many_lines', limit('Rope'), full],
  ['brief_too_long', limit('Rope'), { source: { sessions: [], files: Array(120).fill(id(4)) } }],
  ['unsupported_version', { task: 'Rope' }, { v: 2 }],
])('refuses with %s: %j', ([code, edit, fields]) => {
  expect(applyProposalEdit(proposal(fields), edit, NOW)).toEqual({ ok: false, code });
});

test('a new doer takes along only what suits it', () => {
  const named = proposal({ mode: 'plan', finish: {}, basis: 'named', basis_ref: { event_id: 'e1' } });
  const ofNoriva = edited(named, { by: 'noriva', app: 'gmail' });
  expect(ofNoriva).toEqual(proposal({ ...NORIVA, app: 'gmail', basis: 'picked', rev: 1, edited_at: NOW }));
  expect(edited(ofNoriva, { app: null }).app).toBeUndefined();
  expect(edited(ofNoriva, { by: 'codex', where })).toEqual(
    proposal({ by: 'codex', where, basis: 'picked', rev: 2, edited_at: NOW }),
  );
  expect(edited(named, { by: 'claude' })).toEqual({ ...named, rev: 1, edited_at: NOW });
});

test('texts are stored on one line, counted in code points, and never in the original', () => {
  const current = proposal(full);
  const before = structuredClone(current);
  const task = '🌊'.repeat(240);
  const change = { task, setLine: { id: 'd1', text: ' Short  and\nclear ' }, removeLines: ['l1', 'f1'] };
  expect(edited(current, { ...change, ...limit('No  prices') }).brief).toEqual({
    task,
    facts: [],
    done_when: [line('d1', 'Short and clear')],
    needs_ok: [],
    limits: [line('l2'), line(`x-${id(9)}`, 'No prices')],
  });
  expect(current).toEqual(before);
});

test('the page keeps 40 accepted edits, and skips one that no longer applies', () => {
  const base = proposal();
  expect(editLocally(base, { task: '' })).toEqual({ ok: false, code: 'empty_line' });
  editLocally(base, { removeLines: ['f1'] });
  for (let count = 2; count <= 40; count++) editLocally(base, { task: `Task ${count}` });
  expect(editLocally(base, { task: 'More' })).toEqual({ ok: false, code: 'too_many_edits' });
  expect(editRefusalText('too_many_edits')).toBe('There’s no room for another line.');

  const edits = localEdits(base.id);
  expect(editedProposal(base, edits)).toMatchObject({ rev: 40, brief: { task: 'Task 40', facts: [] } });
  const withoutFacts = proposal({ brief: { ...brief, facts: [] } });
  expect(editedProposal(withoutFacts, edits)).toMatchObject({ rev: 39, brief: { task: 'Task 40' } });
});
