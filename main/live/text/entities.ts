/**
 * The service names entities by offsets into a segment's whole text, while lines are made of its words, parted by
 * speaker and perhaps spelled otherwise. Here each entity finds its place in the turns.
 */
import type { EntitySpan } from '../live-meeting.ts';
import { runTogether, type ScribeEntity, type ScribeWord } from '../scribe/server-messages.ts';
import type { ScribeTurn, WordPiece } from './turns.ts';

/** Adds spans to the turns, and answers whether every entity got one. */
export function placeEntities(
  turns: readonly ScribeTurn[],
  pieces: ReadonlyMap<number, WordPiece>,
  words: readonly ScribeWord[],
  spelledWords: readonly ScribeWord[],
  committedText: string,
  entities: readonly ScribeEntity[],
): boolean {
  const text = runTogether(words);
  if (text.trim() !== committedText.trim()) return false;
  const base = leadOf(text) - leadOf(committedText);

  /** The spans of a range of the text, one in each turn that it reaches into. */
  function spansOf(from: number, to: number, type: string): Map<number, EntitySpan> {
    const spans = new Map<number, EntitySpan>();
    let wordEnd = 0;
    for (const [index, word] of words.entries()) {
      const wordStart = wordEnd;
      wordEnd += word.text.length;
      const piece = pieces.get(index);
      if (word.type !== 'word' || !piece || wordEnd <= from || wordStart >= to) continue;
      const keptLength = spelledWords[index]?.text.length === word.text.length;
      const start = keptLength ? piece.start + Math.max(0, from - wordStart) : piece.start;
      const end = keptLength ? piece.start + Math.min(word.text.length, to - wordStart) : piece.end;
      spans.set(piece.turn, { start: spans.get(piece.turn)?.start ?? start, end, type });
    }
    return spans;
  }

  let allPlaced = true;
  for (const entity of outermost(entities)) {
    const [from, to] = [entity.startChar + base, entity.endChar + base];
    const isThere = text.slice(from, to).trim() === entity.text.trim();
    const spans = isThere ? spansOf(from, to, entity.type) : [];
    let placed = false;
    // Entities come in order, so each turn's spans do.
    for (const [index, span] of spans) {
      const turn = turns[index];
      if (turn) turn.entities = [...(turn.entities ?? []), span];
      placed = true;
    }
    allPlaced &&= placed;
  }
  return allPlaced;
}

function outermost(entities: readonly ScribeEntity[]): ScribeEntity[] {
  const kept: ScribeEntity[] = [];
  const inOrder = entities.toSorted((a, b) => a.startChar - b.startChar || b.endChar - a.endChar);
  for (const entity of inOrder) {
    const last = kept.at(-1);
    if (!last || entity.startChar >= last.endChar) kept.push(entity);
  }
  return kept;
}

function leadOf(text: string): number {
  return text.length - text.trimStart().length;
}
