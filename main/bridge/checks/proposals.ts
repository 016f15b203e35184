/*
 * Checks rows of proposals and the edits that a page makes to them. A row names a proposal and its
 * `rev`, may carry edits, and points at exactly one of an item or a card event. `proposalRows`
 * runs each row through `proposalRow`, which hands each edit to `proposalEdit`; that one is also
 * exported for checking a single edit. One bad edit refuses the whole list of rows.
 */
import { present, recordOf } from '../../base/values/stored-values.ts';
import { PROPOSAL_LIMITS } from '../../conversation/contract/limits.ts';
import { isAddedLineId, PROPOSAL_MODES, type ProposalPlace } from '../../conversation/proposals/proposals.ts';
import { LINE_LISTS, type ProposalEdit, type ProposalRow } from '../../library/todos/todo-proposals.ts';
import { MAX_EDIT_TEXT } from '../limits.ts';
import { conversationAgent } from './agents.ts';
import { boundedString, fail, list, oneOf, optional, orNull, record, uuid, wholeNumber } from './values.ts';

const MOST_EDITS = 40;
/**
 * Must name the same fields that `proposalEdit` reads: a field read there but missing here is
 * refused, and one listed only here would be dropped without a word.
 */
const EDIT_KEYS = ['by', 'where', 'app', 'mode', 'task', 'setLine', 'removeLines', 'addLine'];

export function proposalRev(value: unknown): number {
  return wholeNumber(value, 0, 'row');
}

export function proposalRows(value: unknown): ProposalRow[] {
  return list(value, { least: 1, most: PROPOSAL_LIMITS.rowsPerStart }, 'rows', proposalRow);
}

function proposalRow(value: unknown): ProposalRow {
  const { proposalId, rev, edits = [], itemId, cardEventId } = recordOf(value);
  if (!Array.isArray(edits) || edits.length > MOST_EDITS) return fail('row');
  // Fails with both ids or with neither, since then the two comparisons are equal.
  if ((itemId === undefined) === (cardEventId === undefined)) return fail('row');
  // An empty list of edits is left out of the row, the same as none given. `Array.from` visits
  // holes too, so a hole fails as an edit.
  const row = {
    proposalId: uuid(proposalId),
    rev: proposalRev(rev),
    ...(edits.length > 0 && { edits: Array.from(edits, proposalEdit) }),
  };
  return itemId === undefined ? { ...row, cardEventId: uuid(cardEventId) } : { ...row, itemId: uuid(itemId) };
}

export function proposalEdit(value: unknown): ProposalEdit {
  const given = record(value, 'edit');
  // Looks at names, not values: an unknown key is refused even if it holds `undefined`.
  if (Object.keys(given).some((key) => !EDIT_KEYS.includes(key))) return fail('edit');
  const edit = present<ProposalEdit>({
    by: optional(given.by, (by) => (by === 'noriva' ? by : conversationAgent(by))),
    mode: optional(given.mode, (mode) => oneOf(mode, PROPOSAL_MODES, 'mode')),
    where: optional(given.where, place),
    app: optional(
      given.app,
      orNull((app) => boundedString(app, 100, 'app')),
    ),
    task: optional(given.task, (task) => boundedString(task, MAX_EDIT_TEXT, 'task')),
    setLine: optional(given.setLine, changedLine),
    removeLines: optional(given.removeLines, (ids) => list(ids, { least: 1, most: 20 }, 'edit', lineId)),
    addLine: optional(given.addLine, addedLine),
  });
  // An edit without a single field left is refused rather than passed on empty.
  return Object.keys(edit).length > 0 ? edit : fail('edit');
}

function place(value: unknown): ProposalPlace {
  const { device_id, folder_id } = recordOf(value);
  return {
    device_id: boundedString(device_id, 128, 'computer'),
    folder_id: boundedString(folder_id, 128, 'folder'),
  };
}

function lineId(value: unknown): string {
  return boundedString(value, 64, 'line');
}

function lineText(value: unknown): string {
  return boundedString(value, MAX_EDIT_TEXT, 'line');
}

function changedLine(value: unknown): ProposalEdit['setLine'] {
  const { id, text } = recordOf(value);
  return { id: lineId(id), text: lineText(text) };
}

function addedLine(value: unknown): ProposalEdit['addLine'] {
  // The id comes from the page, so it must have the form of an added line's id. `list` is renamed
  // because the check of that name is imported here.
  const { id, list: section, text } = recordOf(value);
  if (typeof id !== 'string' || !isAddedLineId(id)) return fail('edit');
  return { id, list: oneOf(section, LINE_LISTS, 'list'), text: lineText(text) };
}
