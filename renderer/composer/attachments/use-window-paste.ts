/** Files that are pasted while no text field has the focus go to one of the views on screen. */
import { useEffect, useEffectEvent } from 'react';
import type { FileTaker } from './attach-controller.ts';
import { type Paste, useAttachPaste } from './use-attach-paste.ts';

interface PasteTaker {
  owns: (node: Node) => boolean;
  onPaste: (paste: Paste) => void;
  isPane: () => boolean;
}

const EDITABLE = 'input, textarea, select, [contenteditable]:not([contenteditable="false"])';

/** The views that take pastes, in the order in which they were shown. */
const pasteTakers: PasteTaker[] = [];
let lastTouched: PasteTaker | undefined;

export function useWindowPaste(owns: (node: Node) => boolean, attach: FileTaker | undefined, pane = false) {
  const ownsNow = useEffectEvent(owns);
  const pasteNow = useEffectEvent(useAttachPaste(attach));
  const isPaneNow = useEffectEvent(() => pane);
  useEffect(
    () =>
      register({
        owns: (node) => ownsNow(node),
        onPaste: (paste) => pasteNow(paste),
        isPane: () => isPaneNow(),
      }),
    [],
  );
}

function register(taker: PasteTaker): () => void {
  pasteTakers.push(taker);
  // The page adds the same listener only once.
  document.addEventListener('paste', offerPaste);
  document.addEventListener('pointerdown', noteTouch, true);
  document.addEventListener('focusin', noteTouch, true);
  return () => {
    pasteTakers.splice(pasteTakers.indexOf(taker), 1);
    if (lastTouched === taker) lastTouched = undefined;
    if (pasteTakers.length > 0) return;
    document.removeEventListener('paste', offerPaste);
    document.removeEventListener('pointerdown', noteTouch, true);
    document.removeEventListener('focusin', noteTouch, true);
  };
}

function noteTouch({ target }: Event) {
  lastTouched = holderOf(target) ?? lastTouched;
}

function holderOf(place: EventTarget | null | undefined): PasteTaker | undefined {
  return place instanceof Node ? pasteTakers.findLast(({ owns }) => owns(place)) : undefined;
}

function offerPaste(paste: ClipboardEvent) {
  const editable = paste.target instanceof Element ? paste.target.closest(EDITABLE) : null;
  const holder = holderOf(pasteNode(paste));
  const panes = pasteTakers.filter(({ isPane }) => isPane());
  const isAnotherPanes = (taker: PasteTaker) =>
    panes.length > 1 && panes.includes(taker) && taker !== lastTouched;
  for (const taker of holder ? [holder] : pasteTakers.filter((each) => !isAnotherPanes(each))) {
    if (!paste.defaultPrevented && (!editable || taker.owns(editable))) taker.onPaste(paste);
  }
}

function pasteNode({ target }: ClipboardEvent) {
  return [target, document.activeElement, document.getSelection()?.anchorNode].find(
    (place) => place && place !== document.body && place !== document.documentElement,
  );
}
