import { entryOf } from '../../../../main/base/values/stored-values.ts';
import type { Labels } from '../../../../main/conversation/message/composition.ts';
import { TypedWords } from '../../../composer/looks/typed-words.tsx';
import { ThreadChip } from '../threads/thread-chip.tsx';
import { ItemPill } from './plus-chip.tsx';
import { isThread, type WordPiece } from './word-pieces.ts';

/** A message as it looked in the composer: its words, with pills among them. */
export function SentWords({ pieces, titles = {} }: { pieces: readonly WordPiece[]; titles?: Labels }) {
  // biome-ignore lint/suspicious/noArrayIndexKey: a piece has nothing but its place to be known by
  return pieces.map((piece, place) => <Piece key={place} piece={piece} titles={titles} />);
}

function Piece({ piece, titles }: { piece: WordPiece; titles: Labels }) {
  if (typeof piece === 'string') return <TypedWords text={piece} />;
  if (isThread(piece)) return <ThreadChip sessionId={piece.thread} name={entryOf(titles, piece.thread)} />;
  return <ItemPill reference={piece} title={entryOf(titles, piece.id)} />;
}
