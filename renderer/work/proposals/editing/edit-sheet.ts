/**
 * The fields of a proposal that is being edited, and the edits that wait to be saved. They go one at a time, each with
 * the revision that the one before produced. The sheet holds no proposal: the lists on screen tell it their lines.
 */
import type { LineList, ProposalEdit } from '../../../../main/library/todos/todo-proposals.ts';

export interface EditSheet {
  /** The newest revision that it knows of. */
  rev?: number;
  /** By line id, `addKey` or `WHO`. */
  fields: ReadonlyMap<string, SheetField>;
  /** Only the first is on its way. */
  queue: readonly QueuedEdit[];
  next: number;
}

export interface SheetField {
  list?: LineList;
  saved: string;
  draft: string;
  error: string | null;
}

interface QueuedEdit {
  id: number;
  key: string;
  edit: ProposalEdit;
  /** Somebody waits to hear what became of it. */
  tag?: number;
}

export type SheetSend = Omit<QueuedEdit, 'key'> & { rev?: number };

export type SubmittedEvent =
  | { type: 'remove'; id: string }
  | { type: 'add'; list: LineList; id: string; text: string }
  | { type: 'edit'; edit: ProposalEdit };

interface ListRead {
  type: 'listRead';
  list: LineList;
  lines: readonly { id: string; text: string }[];
  rev: number;
}

export type SheetEvent =
  | ListRead
  | { type: 'type'; key: string; text: string }
  | { type: 'escape' | 'blur'; key: string }
  | (SubmittedEvent & { tag?: number })
  | { type: 'ack'; id: number; rev?: number }
  | { type: 'refuse'; id: number; message: string }
  | { type: 'release'; list: LineList };

interface Step {
  sheet: EditSheet;
  sends: SheetSend[];
}

export type GateVerdict = { ok: false; reason: 'busy' | 'error' | 'unsaved' } | { ok: true; rev?: number };

export const emptySheet: EditSheet = { fields: new Map(), queue: [], next: 1 };

/** The choice of the doer and the folder. Its field only ever carries an error. */
export const WHO = 'who';
export const addKey = (list: LineList) => `add:${list}`;
const isAdd = (key: string) => key.startsWith('add:');
const isLine = (key: string) => key !== WHO && !isAdd(key);

export function queuedFor({ queue }: EditSheet, key: string): boolean {
  return queue.some((queued) => queued.key === key);
}

/** Whether the proposal may start, and at which revision. */
export function gate({ rev, fields, queue }: EditSheet): GateVerdict {
  if (queue.length > 0) return { ok: false, reason: 'busy' };
  const all = [...fields.values()];
  if (all.some(({ error }) => error !== null)) return { ok: false, reason: 'error' };
  if (all.some(({ draft, saved }) => draft.trim() !== saved.trim())) return { ok: false, reason: 'unsaved' };
  return { ok: true, rev };
}

/** An event that changes nothing answers the very same sheet. */
export function reduce(sheet: EditSheet, event: SheetEvent): Step {
  switch (event.type) {
    case 'listRead':
      return quietly(withLines(sheet, event));
    case 'type': {
      const { key, text } = event;
      const isKnown = sheet.fields.has(key) || isAdd(key);
      return quietly(isKnown ? patch(sheet, key, { draft: text, error: null }) : sheet);
    }
    case 'escape':
      return quietly(takenBack(sheet, event.key));
    case 'blur':
      return leave(sheet, event.key);
    case 'remove': {
      const { id, tag } = event;
      const cleared = sheet.fields.has(id) ? patch(sheet, id, { error: null }) : sheet;
      return enqueue(cleared, id, { removeLines: [id] }, tag);
    }
    case 'add': {
      const { list, id, text, tag } = event;
      const key = addKey(list);
      return enqueue(patch(sheet, key, { error: null }), key, { addLine: { list, id, text } }, tag);
    }
    case 'edit':
      return enqueue(patch(sheet, WHO, { error: null }), WHO, event.edit, event.tag);
    case 'ack':
      return answered(sheet, event.id, (rest, head) => accepted(withRev(rest, event.rev), head));
    case 'refuse':
      return answered(sheet, event.id, (rest, { key }) =>
        rest.fields.has(key) || !isLine(key) ? patch(rest, key, { error: event.message }) : rest,
      );
    case 'release':
      return quietly([...keysOf(sheet, event.list), addKey(event.list)].reduce(takenBack, sheet));
  }
}

function quietly(sheet: EditSheet): Step {
  return { sheet, sends: [] };
}

/** What the user has typed or sent stays; everything else follows the proposal. */
function withLines(known: EditSheet, { list, lines, rev }: ListRead): EditSheet {
  if (known.rev !== undefined && rev < known.rev) return known;
  const isAdvance = rev !== known.rev;
  const isSettled = (key: string) => isAdvance && !queuedFor(known, key);
  let sheet = withRev(known, rev);

  for (const { id, text } of lines) {
    const { draft, saved, error } = known.fields.get(id) ?? { ...BLANK, saved: text, draft: text };
    const shown = draft === saved && !queuedFor(known, id) ? text : draft;
    const isMended = isSettled(id) && shown.trim() === text;
    sheet = patch(sheet, id, { list, saved: text, draft: shown, error: isMended ? null : error });
  }
  for (const key of keysOf(known, list)) {
    if (!lines.some(({ id }) => id === key)) sheet = without(sheet, key);
  }
  for (const key of known.fields.keys()) {
    if (!isLine(key) && isSettled(key)) sheet = patch(sheet, key, { error: null });
  }
  return sheet;
}

/** Emptying a line and leaving it doesn't remove the line. */
function leave(sheet: EditSheet, key: string): Step {
  const field = sheet.fields.get(key);
  if (!field) return quietly(sheet);
  if (isAdd(key)) return quietly(patch(sheet, key, { draft: '' }));
  const text = field.draft.trim();
  if (!text || text === committed(sheet, key)) return quietly(takenBack(sheet, key));
  return enqueue(patch(sheet, key, { draft: text, error: null }), key, { setLine: { id: key, text } });
}

function takenBack(sheet: EditSheet, key: string): EditSheet {
  return sheet.fields.has(key) ? patch(sheet, key, { draft: committed(sheet, key), error: null }) : sheet;
}

/** The wording that a field falls back to. */
function committed({ fields, queue }: EditSheet, key: string): string {
  const newest = queue.findLast((queued) => queued.key === key && queued.edit.setLine);
  return newest?.edit.setLine?.text ?? fields.get(key)?.saved ?? '';
}

function enqueue(sheet: EditSheet, key: string, edit: ProposalEdit, tag?: number): Step {
  const { queue, next } = sheet;
  const longer = { ...sheet, queue: [...queue, { id: next, key, edit, tag }], next: next + 1 };
  return queue.length === 0 ? advance(longer) : quietly(longer);
}

function advance(sheet: EditSheet): Step {
  const sends = sheet.queue.slice(0, 1).map(({ id, edit, tag }) => ({ id, edit, tag, rev: sheet.rev }));
  return { sheet, sends };
}

/** A late or repeated answer is for an edit that is no longer first. */
function answered(
  sheet: EditSheet,
  id: number,
  take: (rest: EditSheet, head: QueuedEdit) => EditSheet,
): Step {
  const [head, ...queue] = sheet.queue;
  return head?.id === id ? advance(take({ ...sheet, queue }, head)) : quietly(sheet);
}

function accepted(sheet: EditSheet, { key, edit }: QueuedEdit): EditSheet {
  if (!sheet.fields.has(key)) return sheet;
  if (edit.removeLines) return without(sheet, key);
  return patch(sheet, key, edit.setLine ? { saved: edit.setLine.text } : { draft: '' });
}

function withRev(sheet: EditSheet, rev: number | undefined): EditSheet {
  return rev !== undefined && (sheet.rev === undefined || rev > sheet.rev) ? { ...sheet, rev } : sheet;
}

function keysOf({ fields }: EditSheet, list: LineList): string[] {
  return [...fields].flatMap(([key, field]) => (field.list === list ? key : []));
}

const BLANK: SheetField = { saved: '', draft: '', error: null };
const MEMBERS = ['list', 'saved', 'draft', 'error'] as const;

function patch(sheet: EditSheet, key: string, change: Partial<SheetField>): EditSheet {
  const known = sheet.fields.get(key);
  const field = { ...BLANK, ...known, ...change };
  if (known && MEMBERS.every((member) => known[member] === field[member])) return sheet;
  return { ...sheet, fields: new Map(sheet.fields).set(key, field) };
}

function without(sheet: EditSheet, key: string): EditSheet {
  const fields = new Map(sheet.fields);
  fields.delete(key);
  return { ...sheet, fields };
}
