/**
 * What one edit may change in a proposal, and when it is refused. The back end holds stored proposals to the same
 * rules; the page applies them to those that exist only in a card, so that what is shown is what a start will send.
 */
import { entryOf } from '../../../../main/base/values/stored-values.ts';
import { codePoints, normalizeLine } from '../../../../main/base/values/text.ts';
import { PROPOSAL_LIMITS } from '../../../../main/conversation/contract/limits.ts';
import { composeBrief } from '../../../../main/conversation/proposals/hand-off-brief.ts';
import {
  type HandOffBrief,
  isAddedLineId,
  type TodoProposal,
} from '../../../../main/conversation/proposals/proposals.ts';
import { LINE_LISTS, type ProposalEdit } from '../../../../main/library/todos/todo-proposals.ts';
import { t } from '../../../kit/translator.ts';

const REFUSAL_TEXTS = {
  empty_line: 'proposals.edit-refused.empty_line',
  line_too_long: 'proposals.edit-refused.line_too_long',
  unknown_line: 'proposals.edit-refused.unknown_line',
  too_many_lines: 'proposals.edit-refused.too_many_lines',
  missing_place: 'proposals.edit-refused.missing_place',
  no_done_when: 'proposals.edit-refused.no_done_when',
  invalid_route: 'proposals.edit-refused.invalid_route',
  brief_too_long: 'proposals.edit-refused.brief_too_long',
  unsupported_version: 'proposals.edit-refused.unsupported_version',
  too_many_edits: 'proposals.edit-refused.too_many_lines',
} as const;

export type ProposalEditCode = keyof typeof REFUSAL_TEXTS;
export type RefusedEdit = { ok: false; code: ProposalEditCode };

/** How many lines each list may hold. */
export const MOST = {
  done_when: PROPOSAL_LIMITS.doneWhen,
  needs_ok: PROPOSAL_LIMITS.needsOk,
  limits: PROPOSAL_LIMITS.limits,
} as const;

export function editRefusalText(code = ''): string {
  return t(entryOf(REFUSAL_TEXTS, code) ?? 'proposals.refused.invalid_edit');
}

/** All of the edit applies, or nothing of it. */
export function applyProposalEdit(
  current: TodoProposal,
  edit: ProposalEdit,
  now: string,
): { ok: true; proposal: TodoProposal } | RefusedEdit {
  if (!composeBrief(current).ok) return { ok: false, code: 'unsupported_version' };
  const copy: WorkingCopy = structuredClone(current);
  try {
    route(copy, edit);
    lines(copy.brief, edit);
  } catch (failure) {
    if (failure instanceof Refusal) return { ok: false, code: failure.code };
    throw failure;
  }
  const composed = composeBrief(copy);
  if (composed.ok && codePoints(composed.text) > PROPOSAL_LIMITS.briefChars)
    return { ok: false, code: 'brief_too_long' };
  return { ok: true, proposal: { ...copy, rev: current.rev + 1, edited_at: now } };
}

type WorkingCopy = { -readonly [Field in keyof TodoProposal]: TodoProposal[Field] };

class Refusal extends Error {
  readonly code: ProposalEditCode;
  constructor(code: ProposalEditCode) {
    super(code);
    this.code = code;
  }
}

/** Who does it, where, and how. */
function route(proposal: WorkingCopy, { by, where, app, mode }: ProposalEdit) {
  if (by !== undefined && by !== proposal.by) {
    proposal.by = by;
    proposal.basis = 'picked';
    delete proposal.basis_ref;
    // An agent's place must come with the same edit: the old one was chosen for another doer.
    delete proposal.where;
    if (by === 'noriva') {
      delete proposal.finish;
      proposal.mode = 'do';
    } else if (where) delete proposal.app;
    else throw new Refusal('missing_place');
  }

  const isAgent = proposal.by !== 'noriva';
  const fitsDoer = isAgent ? app === undefined : !where && mode !== 'plan';
  if (!fitsDoer) throw new Refusal('invalid_route');

  if (where) proposal.where = { device_id: where.device_id, folder_id: where.folder_id };
  if (app) proposal.app = app;
  else if (app !== undefined) delete proposal.app;
  if (mode) proposal.mode = mode;
  if (isAgent && !proposal.where) throw new Refusal('missing_place');
}

function lines(brief: HandOffBrief, { task, setLine, removeLines, addLine }: ProposalEdit) {
  const lineWith = (id: string) =>
    [brief.facts, ...LINE_LISTS.map((list) => brief[list])].flat().find((line) => line.id === id);

  if (task !== undefined) brief.task = lineText(task, PROPOSAL_LIMITS.taskChars);

  if (setLine) {
    const line = lineWith(setLine.id);
    if (!line) throw new Refusal('unknown_line');
    const isFact = brief.facts.some((fact) => fact === line);
    line.text = lineText(setLine.text, isFact ? PROPOSAL_LIMITS.factChars : PROPOSAL_LIMITS.lineChars);
  }

  if (removeLines) {
    if (!removeLines.every(lineWith)) throw new Refusal('unknown_line');
    const stays = ({ id }: { id: string }) => !removeLines.includes(id);
    brief.facts = brief.facts.filter(stays);
    for (const list of LINE_LISTS) brief[list] = brief[list].filter(stays);
    if (brief.done_when.length < PROPOSAL_LIMITS.doneWhenMin) throw new Refusal('no_done_when');
  }

  if (addLine) {
    const { list, id } = addLine;
    if (!isAddedLineId(id) || lineWith(id)) throw new Refusal('unknown_line');
    const text = lineText(addLine.text, PROPOSAL_LIMITS.lineChars);
    if (brief[list].length >= MOST[list]) throw new Refusal('too_many_lines');
    brief[list].push({ id, text });
  }
}

function lineText(raw: string, most: number): string {
  const text = normalizeLine(raw);
  if (!text) throw new Refusal('empty_line');
  if (codePoints(text) > most) throw new Refusal('line_too_long');
  return text;
}
