import { memo } from 'react';
import styles from './code-lines.module.css';
import type { TokenLine } from './colouring/token.ts';
import { type MarkedRange, splitTokens } from './find/matches.ts';

interface CodeLineProps {
  /** From 1. */
  number: number;
  text: string;
  /** The text in colour. */
  tokens?: TokenLine;
  ranges: readonly MarkedRange[];
}

/** An empty line that holds nothing at all would be left out of what is copied. */
const LINE_BREAK = '\n';

/** The number is drawn by the stylesheet, so that what is copied from here is code. */
export const CodeLine = memo(function CodeLine({ number, text, tokens, ranges }: CodeLineProps) {
  const isPlain = text === '' || (!tokens && ranges.length === 0);
  return (
    <div className={styles.line} data-line={number}>
      {isPlain
        ? text || LINE_BREAK
        : splitTokens(tokens ?? [{ content: text }], ranges).map(({ content, style, match }, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a piece is known by its place in the line
            <span key={place} style={style} data-match={match}>
              {content}
            </span>
          ))}
    </div>
  );
});
