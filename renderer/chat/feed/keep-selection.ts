/**
 * As an answer is saved, at its end or piece by piece, rows take over from the running turn: the same words, in other
 * elements. Whoever was about to copy some of them shouldn't notice.
 */
import { Component } from 'react';
import { scrollerOf } from '../../conversation/scroller/scroller-marks.ts';

/** A reply may be cut into rows between any two of these. */
const PARAGRAPH = '[data-kind="chat"] > *';

/** A place in a reply, known by the text that it lies in. */
interface Place {
  words: string;
  offset: number;
}

interface Selected {
  feed: Element;
  text: string;
  anchor: Place;
  focus: Place;
}

/** Draws nothing, and looks whenever its parent is drawn. A class, since no hook runs just before the page changes. */
export class KeepSelection extends Component {
  override getSnapshotBeforeUpdate(): Selected | null {
    return selectedWords() ?? null;
  }

  override componentDidUpdate(_props: unknown, _state: unknown, selected: Selected | null) {
    if (!selected || selected.text === selectedText()) return;
    const [anchor, focus] = [pointOf(selected.anchor, selected.feed), pointOf(selected.focus, selected.feed)];
    if (anchor && focus) document.getSelection()?.setBaseAndExtent(...anchor, ...focus);
  }

  override render() {
    return null;
  }
}

function selectedText(): string {
  const selection = document.getSelection();
  return selection?.rangeCount ? String(selection.getRangeAt(0)) : '';
}

function selectedWords(): Selected | undefined {
  const [selection, text] = [document.getSelection(), selectedText()];
  const within = selection?.anchorNode?.parentElement;
  if (!text || !selection || !within) return undefined;
  const feed = scrollerOf(within);
  const anchor = placeOf(selection.anchorNode, selection.anchorOffset);
  // A triple click ends at the start of whatever follows the paragraph.
  const focus =
    placeOf(selection.focusNode, selection.focusOffset) ??
    (anchor && { ...anchor, offset: anchor.words.length });
  return feed && anchor && focus ? { feed, text, anchor, focus } : undefined;
}

function placeOf(node: Node | null, offset: number): Place | undefined {
  const paragraph = (node instanceof Element ? node : node?.parentElement)?.closest(PARAGRAPH);
  if (!node || !paragraph) return undefined;
  const before = new Range();
  before.setStart(paragraph, 0);
  before.setEnd(node, offset);
  return { words: paragraph.textContent, offset: String(before).length };
}

function pointOf({ words, offset }: Place, feed: Element): [Node, number] | undefined {
  const same = [...feed.querySelectorAll(PARAGRAPH)].findLast(({ textContent }) =>
    textContent.startsWith(words),
  );
  if (!same) return undefined;
  const texts = document.createTreeWalker(same, NodeFilter.SHOW_TEXT);
  let left = offset;
  for (let text = texts.nextNode(); text instanceof Text; text = texts.nextNode()) {
    if (left <= text.length) return [text, left];
    left -= text.length;
  }
}
