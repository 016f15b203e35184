import { useMemo } from 'react';
import { Markdown } from '../kit/markdown/markdown.tsx';
import type { LinkDefinitions } from '../kit/notes/code-lines.ts';
import { piecesOf } from '../kit/notes/note-pieces.ts';
import { OverviewBoard } from './overview-board.tsx';

interface NotePiecesProps {
  text: string;
  references: LinkDefinitions;
}

export function NotePieces({ text, references }: NotePiecesProps) {
  const pieces = useMemo(() => piecesOf(text), [text]);
  return pieces.map((piece, place) =>
    piece.kind === 'board' ? (
      // biome-ignore lint/suspicious/noArrayIndexKey: a piece is known by its place in the note
      <OverviewBoard key={place} text={piece.text} />
    ) : (
      <Markdown
        // biome-ignore lint/suspicious/noArrayIndexKey: a piece is known by its place in the note
        key={place}
        kind="note"
        source={piece.text}
        references={references}
        tasks={piece.kind === 'checklist'}
      />
    ),
  );
}
