import type { Token, TokenLine, TokenStyle } from '../colouring/token.ts';

export interface Match {
  /** From 0. */
  line: number;
  start: number;
  /** The first character after it. */
  end: number;
}

/** What of a line is marked. */
export interface MarkedRange {
  start: number;
  end: number;
  /** It is the match that the user is at. */
  current: boolean;
}

export interface Piece extends Token {
  match?: 'current' | 'match';
}

/** Whatever the case of its letters, but otherwise to the letter: nothing in a query is a pattern. */
export function findMatches(lines: readonly string[], query: string): Match[] {
  if (query === '') return [];
  const pattern = new RegExp(query.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&'), 'giu');
  return lines.flatMap((text, line) =>
    [...text.matchAll(pattern)].map(({ 0: found, index }) => ({
      line,
      start: index,
      end: index + found.length,
    })),
  );
}

export function rangesByLine(matches: readonly Match[], index: number): Map<number, MarkedRange[]> {
  const ranges = new Map<number, MarkedRange[]>();
  matches.forEach(({ line, start, end }, place) => {
    const range = { start, end, current: place === index };
    const known = ranges.get(line);
    if (known) known.push(range);
    else ranges.set(line, [range]);
  });
  return ranges;
}

/** Cuts the coloured pieces of a line where a mark begins or ends. */
export function splitTokens(tokens: TokenLine, ranges: readonly MarkedRange[]): readonly Piece[] {
  if (ranges.length === 0) return tokens;
  const pieces: Piece[] = [];
  let next = 0;
  let start = 0;
  for (const { content, style } of tokens) {
    const end = start + content.length;
    const add = (from: number, to: number, match?: Piece['match']) => {
      if (to > from) pieces.push(piece(content.slice(from - start, to - start), style, match));
    };
    let from = start;
    for (let range = ranges[next]; range && range.start < end; range = ranges[next]) {
      const marked = { from: Math.max(range.start, from), to: Math.min(range.end, end) };
      add(from, marked.from);
      add(marked.from, marked.to, range.current ? 'current' : 'match');
      from = marked.to;
      // The rest of the mark lies in the next piece.
      if (range.end > end) break;
      next++;
    }
    add(from, end);
    start = end;
  }
  return pieces;
}

function piece(content: string, style?: TokenStyle, match?: Piece['match']): Piece {
  return { content, ...(style && { style }), ...(match && { match }) };
}
