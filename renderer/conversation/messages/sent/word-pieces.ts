import type { ItemReference } from '../../../../main/conversation/message/item-reference.ts';
import {
  splitReferences,
  splitThreads,
  type ThreadReference,
} from '../../../../main/conversation/message/reference-tokens.ts';

export type WordPiece = string | ItemReference | ThreadReference;

/** A message's words, threads and items in order, without the blanks at its two ends. None when it says nothing. */
export function wordPieces(text: string): WordPiece[] {
  return splitThreads(text.trim()).flatMap<WordPiece>((piece) =>
    typeof piece === 'string' ? splitReferences(piece) : piece,
  );
}

export function isThread(piece: WordPiece): piece is ThreadReference {
  return typeof piece !== 'string' && 'thread' in piece;
}
