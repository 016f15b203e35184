import { type MouseEvent, type RefObject, useLayoutEffect, useMemo, useRef, useState } from 'react';
import '../icons/icon.css';
import type { LinkDefinitions } from '../notes/code-lines.ts';
import { stripLevelMarkers } from '../notes/note-levels.ts';
import { drawLater } from '../page/draw-later.ts';
import { createBlocks } from './blocks.ts';
import styles from './markdown.module.css';
import { showBlocks } from './show-blocks.ts';
import { useClicks } from './use-clicks.ts';
import { useDrawing } from './use-drawing.ts';

/** So many characters fill a window. As many more follow each time that nothing else waits. */
const DRAWN_AT_ONCE = 8_000;
const BLANK_LINE = /\n\s*\n/;

interface MarkdownProps {
  source: string;
  /** "chat" for replies and messages: only they lead to an agent's files and to settings. */
  kind: 'chat' | 'note';
  /** Draws the boxes of lists to tick off. */
  tasks?: boolean;
  /** Where links lead whose addresses stand elsewhere in the note. */
  references?: LinkDefinitions;
  ref?: RefObject<HTMLDivElement | null>;
}

export function Markdown({ source, kind, tasks = false, references, ref }: MarkdownProps) {
  const own = useRef<HTMLDivElement>(null);
  const element = ref ?? own;
  const text = useMemo(() => stripLevelMarkers(source), [source]);
  const drawing = useDrawing({ text, isChat: kind === 'chat', tasks, definitions: references });
  const [draw] = useState(createBlocks);
  const drawn = useDrawnPart(text, kind);
  const blocks = useMemo(() => draw(drawn, drawing), [draw, drawn, drawing]);
  const open = useClicks(drawing.given.targetOf);
  const shown = useRef<readonly string[]>([]);

  useLayoutEffect(() => {
    if (element.current) showBlocks(element.current, shown.current, blocks);
    shown.current = blocks;
  }, [element, blocks]);

  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the links and buttons in it take the keys, and answer with a click
    // biome-ignore lint/a11y/noStaticElementInteractions: what is clicked are the links and buttons in it
    <div
      ref={element}
      className={styles.document}
      data-kind={kind}
      onClick={open}
      onAuxClick={openNoWindow}
    />
  );
}

/** A note is read from its beginning, a conversation from its end. */
function useDrawnPart(text: string, kind: MarkdownProps['kind']): string {
  const [length, setLength] = useState(kind === 'note' ? DRAWN_AT_ONCE : Number.POSITIVE_INFINITY);
  const gap = text.slice(length).search(BLANK_LINE);
  const end = gap < 0 ? text.length : length + gap;
  useLayoutEffect(() => {
    if (end < text.length) return drawLater(() => setLength(end + DRAWN_AT_ONCE));
  }, [text, end]);
  return text.slice(0, end);
}

/** The middle button would open a link in a window of its own. */
function openNoWindow(event: MouseEvent) {
  if (event.button === 1) event.preventDefault();
}
