/**
 * All that a field knows, without the page: its document, caret and history.
 *
 * The owner's text and pills are the truth, so no pill is shown that wouldn't be sent. The model works out each edit
 * and reports it; what the owner made of it comes back with the next drawing, where `drawn` tells it from a change
 * that came from outside.
 */
import { marksIn, type Span, stripMarks } from '../draft/pill-marks.ts';
import type { TextRange } from '../looks/shown-markers.ts';
import {
  composedChange,
  documentOf,
  type FieldDocument,
  type GivenContent,
  marksAdded,
  signature,
} from './field-document.ts';
import { type InlinePill, markOf } from './inline-pill.ts';

export interface FieldEdit {
  text: string;
  caret: number;
  /** "sync": the field draws another text than it was given, to match its pills. */
  by: 'type' | 'paste' | 'history' | 'sync';
  pasted?: string;
}

interface FieldModelDeps {
  report: (edit: FieldEdit) => void;
  /** Read-only or disabled. */
  isLocked: () => boolean;
  now: () => number;
}

type HistoryEntry = FieldDocument & { caret: number };

/** Letters typed with shorter pauses are undone together. */
const TYPING_PAUSE_MS = 1000;

export function createFieldModel({ report, isLocked, now }: FieldModelDeps) {
  let current: FieldDocument = { text: '', pills: [], mentionIds: [] };
  let wasDrawn = false;
  let selection: TextRange = [0, 0];
  /** The page's caret has yet to go to the model's. */
  let mustPlace = false;
  let isOwnChange = false;
  let typing: { at: number; time: number } | undefined;
  const undone: HistoryEntry[] = [];
  const done: HistoryEntry[] = [];

  const caret = () => selection[1];

  function setCaret(at: number) {
    selection = [at, at];
    mustPlace = true;
  }

  function remember(at = caret()) {
    done.push({ ...current, caret: at });
    undone.length = 0;
    typing = undefined;
  }

  function drawn(next: FieldDocument, given: GivenContent) {
    if (!wasDrawn && !mustPlace) selection = [next.text.length, next.text.length];
    if (wasDrawn && !isOwnChange && signature(next) !== signature(current)) {
      remember();
      const added = marksAdded(current.text, next.text);
      if (added !== undefined) setCaret(caret() + added);
      else if (!mustPlace || caret() === current.text.length) setCaret(next.text.length);
    }
    if (caret() > next.text.length) setCaret(next.text.length);
    [current, wasDrawn, isOwnChange] = [next, true, false];
    if (next.text !== given.text) report({ text: next.text, caret: caret(), by: 'sync' });
  }

  function change(edit: FieldEdit) {
    setCaret(edit.caret);
    isOwnChange = true;
    report(edit);
  }

  function splice({ start, end }: Span, inserted: string): string {
    const lost = marksIn(current.text.slice(start, end));
    for (const pill of current.pills) if (lost.includes(markOf(pill.id))) pill.remove();
    return current.text.slice(0, start) + inserted + current.text.slice(end);
  }

  /** What is typed or pasted can't bring pills. */
  function edit(start: number, end: number, text: string, by: 'type' | 'paste') {
    const inserted = stripMarks(text).replace(/\r\n?/g, '\n');
    if (isLocked() || (start === end && inserted === '')) return;
    const isTyping = by === 'type' && inserted !== '' && !inserted.includes('\n');
    const typesOn =
      isTyping && start === end && typing?.at === start && now() - typing.time < TYPING_PAUSE_MS;
    if (!typesOn) remember(start);
    const at = start + inserted.length;
    typing = isTyping ? { at, time: now() } : undefined;
    change({
      text: splice({ start, end }, inserted),
      caret: at,
      by,
      ...(by === 'paste' && { pasted: inserted }),
    });
  }

  /** Words that are dragged within the field take their pills along. */
  function move([start, end]: TextRange, to: number) {
    if (isLocked() || (to >= start && to <= end)) return;
    remember();
    const { text } = current;
    const rest = text.slice(0, start) + text.slice(end);
    const at = to > end ? to - (end - start) : to;
    change({
      text: rest.slice(0, at) + text.slice(start, end) + rest.slice(at),
      caret: at + end - start,
      by: 'type',
    });
  }

  function step(from: HistoryEntry[], to: HistoryEntry[]) {
    const entry = isLocked() ? undefined : from.pop();
    if (!entry) return;
    to.push({ ...current, caret: caret() });
    typing = undefined;
    for (const pill of lackedBy(entry, current.pills)) pill.remove();
    for (const pill of lackedBy(current, entry.pills)) pill.restore();
    change({ text: entry.text, caret: entry.caret, by: 'history' });
  }

  /** An input method has turned `base` into `read` on the page, while the document may have gone on. */
  function composed(base: string, read: string, readCaret: number) {
    const found = isLocked() ? undefined : composedChange(base, read, current.text);
    if (!found) return setCaret(caret());
    remember();
    const at = current.text === base ? readCaret : found.start + found.inserted.length;
    const text = splice(found, found.inserted);
    change({ text, caret: Math.min(at, text.length), by: 'type' });
  }

  return {
    /** What to draw for the owner's content. It changes nothing until that is `drawn`. */
    documentFor: (given: GivenContent) => documentOf(given, wasDrawn ? caret() : undefined),
    drawn,
    document: () => current,
    caret,
    setCaret,
    selection: () => selection,
    /** The user moved the page's selection. */
    select(range: TextRange) {
      selection = range;
      mustPlace = false;
    },
    mustPlace: () => mustPlace,
    edit,
    move,
    composed,
    undo: () => step(done, undone),
    redo: () => step(undone, done),
  };
}

function lackedBy(document: FieldDocument, pills: readonly InlinePill[]): InlinePill[] {
  return pills.filter(({ key }) => !document.pills.some((pill) => pill.key === key));
}
