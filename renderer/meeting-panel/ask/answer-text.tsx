// biome-ignore-all lint/suspicious/noArrayIndexKey: an answer only grows, so a place is all the name that a piece has
import { memo } from 'react';
import { type AnswerBlock, askBlocks, askRuns } from './answer-blocks.ts';

const ELEMENTS = { plain: 'span', code: 'code', bold: 'strong', italic: 'em', time: 'time' } as const;

export function AnswerText({ answer }: { answer: string }) {
  return askBlocks(answer).map((block, place) => <Block key={place} {...block} />);
}

const Block = memo(function Block({ kind, text }: AnswerBlock) {
  const runs = askRuns(text).map((run, place) => {
    const Element = ELEMENTS[run.kind];
    return <Element key={place}>{run.text}</Element>;
  });
  if (kind === 'paragraph') return <p>{runs}</p>;
  return (
    <ul>
      <li>{runs}</li>
    </ul>
  );
});
