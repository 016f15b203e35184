import { type RefObject, useDeferredValue, useEffect, useMemo } from 'react';
import { t } from '../../kit/translator.ts';
import { CodeBlock } from './code-block.tsx';
import styles from './code-lines.module.css';
import type { TokenLine } from './colouring/token.ts';
import type { Find } from './find/use-find.ts';
import { textColumns } from './text-columns.ts';

const BLOCK_LINES = 50;
/** Fill any window. The others follow as soon as these can be read. */
const FIRST_BLOCKS = 2;

interface CodeLinesProps {
  region: RefObject<HTMLElement | null>;
  lines: readonly string[];
  tokens?: readonly TokenLine[];
  wrap: boolean;
  find: Find;
}

export function CodeLines({ region, lines, tokens, wrap, find }: CodeLinesProps) {
  const { matches, index, ranges } = find;
  const all = useMemo(() => blocksOf(lines), [lines]);
  const blocks = useDeferredValue(all, all.slice(0, FIRST_BLOCKS));
  // Lines that aren't laid out yet can't tell the page how wide they are.
  const columns = useMemo(() => lines.reduce((most, line) => Math.max(most, textColumns(line)), 0), [lines]);
  const currentLine = matches[index]?.line ?? -1;

  // biome-ignore lint/correctness/useExhaustiveDependencies: the marks that it looks for are drawn from them
  useEffect(() => {
    const mark = region.current?.querySelector('[data-match="current"]');
    mark?.scrollIntoView({ block: 'center', inline: 'nearest', behavior: 'instant' });
  }, [region, blocks, matches, index]);

  return (
    <section
      ref={region}
      className={styles.region}
      data-wrap={wrap || undefined}
      data-digits={String(lines.length).length}
      aria-label={t('files.contents')}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: it is scrolled by keys
      tabIndex={0}
    >
      <div className={styles.lines} style={wrap ? undefined : { minWidth: `calc(${columns}ch + 100px)` }}>
        {blocks.map(({ first, lines: own }) => (
          <CodeBlock
            key={first}
            first={first}
            lines={own}
            tokens={tokens}
            ranges={ranges}
            holdsCurrent={currentLine >= first && currentLine < first + own.length}
            scroller={region}
          />
        ))}
      </div>
    </section>
  );
}

function blocksOf(lines: readonly string[]): { first: number; lines: readonly string[] }[] {
  return Array.from({ length: Math.ceil(lines.length / BLOCK_LINES) }, (_, place) => {
    const first = place * BLOCK_LINES;
    return { first, lines: lines.slice(first, first + BLOCK_LINES) };
  });
}
