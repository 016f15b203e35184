import { textColumns } from '../code/text-columns.ts';
import styles from './json-rows.module.css';

const PIECE = 2000;

/** A picture may stand in a document as one text of a million letters: only the pieces in sight are laid out. */
export function LongText({ children: text }: { children: string }) {
  if (text.length <= PIECE) return text;
  return piecesOf(text).map((piece, place) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: a piece is known by its place in the text
    <span key={place} className={styles.piece} style={{ containIntrinsicWidth: `${textColumns(piece)}ch` }}>
      {piece}
    </span>
  ));
}

function piecesOf(text: string): string[] {
  const pieces: string[] = [];
  for (let at = 0; at < text.length; ) {
    // Two halves of one letter stay together.
    const end = at + PIECE + (/[\ud800-\udbff]/.test(text[at + PIECE - 1] ?? '') ? 1 : 0);
    pieces.push(text.slice(at, end));
    at = end;
  }
  return pieces;
}
