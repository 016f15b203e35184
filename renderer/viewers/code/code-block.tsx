import { memo, type RefObject, useEffect, useRef, useState } from 'react';
import { CodeLine } from './code-line.tsx';
import styles from './code-lines.module.css';
import type { TokenLine } from './colouring/token.ts';
import type { MarkedRange } from './find/matches.ts';

/** How far from the view the lines already have their colours. */
const AHEAD = '600px 0px';

const NO_RANGES: readonly MarkedRange[] = [];

interface CodeBlockProps {
  /** The number of its first line, from 0. */
  first: number;
  lines: readonly string[];
  tokens?: readonly TokenLine[];
  ranges: ReadonlyMap<number, readonly MarkedRange[]>;
  /** The user is led to a match in it. */
  holdsCurrent: boolean;
  scroller: RefObject<HTMLElement | null>;
}

/**
 * A few lines. All of a file stands in the page, but colours and marks are many times more elements than lines: they
 * are drawn where they come into view, and stay, so that a selection isn't lost.
 */
export const CodeBlock = memo(function CodeBlock(props: CodeBlockProps) {
  const { first, lines, tokens, ranges, holdsCurrent, scroller } = props;
  const block = useRef<HTMLDivElement>(null);
  const [hasBeenNear, setHasBeenNear] = useState(false);

  useEffect(() => {
    if (hasBeenNear || !block.current) return;
    const observer = new IntersectionObserver(
      (entries) => {
        if (entries.some(({ isIntersecting }) => isIntersecting)) setHasBeenNear(true);
      },
      { root: scroller.current, rootMargin: AHEAD },
    );
    observer.observe(block.current);
    return () => observer.disconnect();
  }, [hasBeenNear, scroller]);

  const isDrawn = hasBeenNear || holdsCurrent;
  return (
    <div ref={block} className={styles.block} style={{ containIntrinsicBlockSize: `auto ${lines.length}lh` }}>
      {lines.map((text, place) => (
        <CodeLine
          // biome-ignore lint/suspicious/noArrayIndexKey: a line is known by its number
          key={place}
          number={first + place + 1}
          text={text}
          tokens={isDrawn ? tokens?.[first + place] : undefined}
          ranges={(isDrawn && ranges.get(first + place)) || NO_RANGES}
        />
      ))}
    </div>
  );
});
