/** A turn's words: among its steps, as one text, or clipped where it stands away from its conversation. */
import { Fragment, memo, type ReactNode, useMemo } from 'react';
import { entryOf } from '../../../../main/base/values/stored-values.ts';
import { splitThreads } from '../../../../main/conversation/message/reference-tokens.ts';
import { AnswerText } from '../../reply-tools/measuring/answer-text.tsx';
import { FlowItems } from '../../steps/flow-items.tsx';
import { StepRows } from '../../steps/step-row.tsx';
import { undoneStep } from '../../steps/step-tree.ts';
import { replyFlow } from '../rules/reply-flow.ts';
import { finalHere, isInline } from '../rules/shown-turn.ts';
import type { TurnInputs } from '../turn-inputs.ts';
import { ClippedAnswer } from './clipped-answer.tsx';
import styles from './turn-words.module.css';

interface TurnWordsProps
  extends Pick<
    TurnInputs,
    | 'turn'
    | 'remote'
    | 'mention'
    | 'threads'
    | 'coreResultId'
    | 'coreResultVersion'
    | 'coreResultReady'
    | 'coreResultRanges'
  > {
  /** Where these words begin in the whole turn's. */
  from: number;
  folded: boolean;
}

export function TurnWords(props: TurnWordsProps) {
  const { turn, remote, mention, from } = props;
  if (remote) return finalHere(turn) && <ClippedAnswer text={turn.text} onOpen={remote.onOpen} />;
  if (isInline(turn, false)) return <WordsAmongSteps {...props} />;
  return (
    (turn.text || mention) && <Words {...wordsInputs(props)} text={turn.text} offset={from} lead={mention} />
  );
}

const Entries = memo(FlowItems);

function WordsAmongSteps(props: TurnWordsProps) {
  const { turn, mention, from, folded } = props;
  const flow = useMemo(() => replyFlow(turn), [turn]);
  const first = flow.find((piece) => 'text' in piece);
  const undone = folded ? undefined : undoneStep(turn.undone);
  return (
    <>
      {flow.map((piece) =>
        'text' in piece ? (
          <Words
            key={piece.key}
            {...wordsInputs(props)}
            text={piece.text}
            offset={from + piece.offset}
            lead={piece === first ? mention : undefined}
          />
        ) : (
          <Entries key={piece.key} items={piece.entries} folded={folded} />
        ),
      )}
      {mention && !first && <div className={styles.row}>{mention}</div>}
      {undone && <StepRows nodes={[undone]} />}
    </>
  );
}

function wordsInputs({
  turn,
  threads,
  coreResultId,
  coreResultVersion,
  coreResultRanges,
  coreResultReady,
}: TurnWordsProps) {
  const ready = coreResultReady ?? turn.status === 'completed';
  return {
    threads,
    resultId: coreResultId,
    resultVersion: coreResultVersion,
    ranges: coreResultRanges,
    ready,
  };
}

interface WordsProps extends ReturnType<typeof wordsInputs> {
  text: string;
  offset: number;
  lead?: ReactNode;
}

/** Memoised by its text: while a reply grows, the pieces before its last stay as they are. */
const Words = memo(function Words({ text, offset, lead, threads = {}, ...measure }: WordsProps) {
  const pieces = splitThreads(text);
  const namesThread = pieces.some((piece) => typeof piece !== 'string' && entryOf(threads, piece.thread));
  if (!lead && !namesThread) return <AnswerText {...measure} text={text} offset={offset} />;

  let end = 0;
  return (
    <div className={styles.row}>
      {lead && <>{lead} </>}
      {pieces.map((piece) => {
        const start = end;
        end += typeof piece === 'string' ? piece.length : `@[thread:${piece.thread}]`.length;
        if (typeof piece === 'string')
          return piece.trim() && <AnswerText key={start} {...measure} text={piece} offset={offset + start} />;
        // Markdown drops the blanks at a piece's ends.
        const blankAt = (place: number) => (/\s/.test(text.charAt(place)) ? ' ' : '');
        return (
          <Fragment key={start}>
            {blankAt(start - 1)}
            {entryOf(threads, piece.thread)}
            {blankAt(end)}
          </Fragment>
        );
      })}
    </div>
  );
});
