/**
 * Between places in a field's elements and offsets in its draft. A pill counts as one character, its mark, and so does
 * the end of a line that another follows.
 */
import { MENTION } from '../draft/pill-marks.ts';
import type { TextRange } from '../looks/shown-markers.ts';
import { markOf } from './inline-pill.ts';

const isPill = (node: Node): node is HTMLElement =>
  node instanceof HTMLElement && node.hasAttribute('data-pill');

const isLine = (node: Node) => node instanceof HTMLElement && node.hasAttribute('data-line');

export function textOf(node: Node): string {
  if (node instanceof Text) return node.data;
  if (isPill(node)) return markOf(node.dataset.id ?? MENTION);
  let text = '';
  for (let child = node.firstChild; child; child = child.nextSibling) text += textOf(child);
  return isLine(node) && node.nextSibling ? `${text}\n` : text;
}

export function lengthOf(node: Node): number {
  return textOf(node).length;
}

const elementAt = (node: Node | null | undefined) => (node instanceof Element ? node : node?.parentElement);
const pillAround = (node: Node | null | undefined) => elementAt(node)?.closest('[data-pill]');
const lineAround = (node: Node | undefined) => elementAt(node)?.closest('[data-line]');

/** A click on a pill leaves the caret inside it, where the page takes no key. */
export function isCaretInPill(): boolean {
  const selection = document.getSelection();
  const pill = pillAround(selection?.anchorNode);
  return Boolean(pill) && pill === pillAround(selection?.focusNode);
}

/** Anywhere inside a pill is just after it. */
export function offsetOf(field: HTMLElement, node: Node, offset: number): number {
  const pill = pillAround(node);
  let at = pill ? 1 : lengthWithin(node, offset);
  for (let inner: Node | null = pill ?? node; inner && inner !== field; inner = inner.parentNode) {
    for (let before = inner.previousSibling; before; before = before.previousSibling) at += lengthOf(before);
  }
  return at;
}

function lengthWithin(node: Node, offset: number): number {
  if (node instanceof Text) return offset;
  return [...node.childNodes].slice(0, offset).reduce((sum, child) => sum + lengthOf(child), 0);
}

/** The selection inside the field; nothing unless both its ends lie there. */
export function rangeIn(field: HTMLElement, range: AbstractRange | undefined): TextRange | undefined {
  if (!range || !field.contains(range.startContainer) || !field.contains(range.endContainer))
    return undefined;
  const start = offsetOf(field, range.startContainer, range.startOffset);
  return [start, range.collapsed ? start : offsetOf(field, range.endContainer, range.endOffset)];
}

export function selectionIn(field: HTMLElement): TextRange | undefined {
  const selection = document.getSelection();
  return rangeIn(field, selection?.rangeCount ? selection.getRangeAt(0) : undefined);
}

export function placeCaret(field: HTMLElement, offset: number) {
  const { line, left } = lineAt(field, offset);
  document.getSelection()?.collapse(...pointIn(line, left));
}

/** Puts plain text in the place of what is selected, and selects that: a mark of no pill, which no draft keeps. */
export function flattenSelection() {
  const selection = document.getSelection();
  const range = selection?.getRangeAt(0);
  const text = new Text('\uE001');
  const [first, last] = [range?.startContainer, range?.endContainer].map(lineAround);
  range?.deleteContents();
  if (first && first !== last) {
    first.append(text, ...(last?.childNodes ?? []));
    last?.remove();
  } else range?.insertNode(text);
  selection?.setBaseAndExtent(text, 0, text, text.length);
}

/** The page scrolls to a caret that it moved itself, but not to one that was placed. */
export function revealCaret(field: HTMLElement, offset: number) {
  if (field.scrollHeight <= field.clientHeight) return;
  const { line, left } = lineAt(field, offset);
  const length = lengthWithin(line, line.childNodes.length);
  // The character after the caret, or at the end of a line the one before it.
  const from = Math.max(0, Math.min(left, length - 1));
  const beside = new Range();
  beside.setStart(...pointIn(line, from));
  beside.setEnd(...pointIn(line, from + 1));
  const caret = (length === 0 ? line : beside).getBoundingClientRect();
  const box = field.getBoundingClientRect();
  if (left >= length && !line.nextSibling) field.scrollTop = field.scrollHeight;
  else if (caret.height === 0) return;
  else if (caret.bottom > box.bottom) field.scrollTop += caret.bottom - box.bottom;
  else if (caret.top < box.top) field.scrollTop -= box.top - caret.top;
}

/** The line that an offset lies in, and what is left of the offset there. */
function lineAt(field: HTMLElement, offset: number): { line: Element; left: number } {
  let line = field.querySelector('[data-line]') ?? field;
  let left = offset;
  while (line !== field && line.nextElementSibling) {
    const length = lengthOf(line);
    if (left < length) break;
    left -= length;
    line = line.nextElementSibling;
  }
  return { line, left };
}

/** A caret at or in markers that are not drawn lands in what follows them. */
function pointIn(line: Element, offset: number): [Node, number] {
  let left = offset;
  let place = 0;
  for (const child of line.children) {
    if (child instanceof HTMLBRElement || (isPill(child) && left === 0)) break;
    const length = lengthOf(child);
    const text = isPill(child) || child.hasAttribute('hidden') ? null : child.firstChild;
    if (text && left <= length) return [text, left];
    left = Math.max(0, left - length);
    place += 1;
  }
  return [line, place];
}
