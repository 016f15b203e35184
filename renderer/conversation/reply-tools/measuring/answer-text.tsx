import { Markdown } from '../../../kit/markdown/markdown.tsx';
import { type AnswerPiece, answerParts } from './answer-parts.ts';
import { CoreResultVisible } from './measured-result.tsx';

/** A piece of an answer as Markdown, one block for each of its results, which tell when they were first seen. */
export function AnswerText(piece: AnswerPiece) {
  return answerParts(piece).map(({ start, text, ...result }) => (
    <CoreResultVisible key={start} resultKind="answer" nonempty={/\S/.test(text)} {...result}>
      {(ref) => <Markdown ref={ref} kind="chat" source={text} />}
    </CoreResultVisible>
  ));
}
