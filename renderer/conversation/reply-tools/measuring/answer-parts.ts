/** A span of an answer's text that counts as one result. `end` is the first character after it. */
export interface ResultRange {
  start: number;
  end: number;
  resultId: string;
  complete: boolean;
}

export interface AnswerPiece {
  text: string;
  /** Where the piece starts in the whole answer. */
  offset?: number;
  /** Without a list the whole piece is one result; with an empty one, none of it is. */
  ranges?: readonly ResultRange[];
  resultId?: string;
  resultVersion?: string;
  ready?: boolean;
}

export interface AnswerPart {
  start: number;
  text: string;
  resultId?: string;
  resultVersion?: string;
  ready?: boolean;
}

/** Cuts a piece of an answer into its results and the text between them. */
export function answerParts(piece: AnswerPiece): AnswerPart[] {
  const { text, offset = 0, ranges, resultId, resultVersion, ready = true } = piece;
  if (!ranges) return [{ start: 0, text, resultId, resultVersion, ready }];
  const parts: AnswerPart[] = [];
  let reached = 0;
  for (const range of ranges) {
    const start = Math.max(range.start - offset, reached);
    const end = Math.min(range.end - offset, text.length);
    if (end <= start) continue;
    if (start > reached) parts.push({ start: reached, text: text.slice(reached, start) });
    parts.push({
      start,
      text: text.slice(start, end),
      resultId: range.resultId,
      resultVersion: range.resultId,
      ready: ready && range.complete,
    });
    reached = end;
  }
  if (reached < text.length) parts.push({ start: reached, text: text.slice(reached) });
  return parts;
}
