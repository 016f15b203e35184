/**
 * One turn of an agent, or one reply of the product AI, as every conversation draws it. A turn whose inputs stay the
 * same is not drawn again; where only a screen's functions are new, its words and steps still aren't.
 */
import { memo, useEffect, useEffectEvent, useMemo } from 'react';
import { useProductReporter } from '../../kit/data/product-reporter.ts';
import { sentText } from '../messages/sent/sent-text.ts';
import { UserTurn } from '../messages/user-turn.tsx';
import { SentFiles } from '../outputs/sent-files.tsx';
import { useReply } from '../replies/reply-context.ts';
import { ReplyFrame } from '../replies/reply-frame.tsx';
import { ReplyQuote } from '../replies/reply-line.tsx';
import { ReadMark } from '../steps/read-mark.tsx';
import { StepLinksContext } from '../steps/step-links.ts';
import { AgentTurnBody } from './agent-turn-body.tsx';
import { isInline } from './rules/shown-turn.ts';
import { turnParts, type UserPart, type WorkerPart, wholePart } from './rules/turn-parts.ts';
import styles from './turn.module.css';
import type { TurnInputs } from './turn-inputs.ts';
import { useStepLinks } from './use-step-links.ts';

/**
 * Splits the turn into parts and draws them in order: the user's messages sent meanwhile as
 * `SteeredTurn`, the worker's parts as bodies. `memo` compares the inputs one by one, so a caller
 * that makes a new object or function for any of them causes a new drawing.
 */
export const AgentTurnView = memo(function AgentTurnView(inputs: TurnInputs) {
  const { turn } = inputs;
  const inline = isInline(turn, inputs.remote !== undefined);
  // Kept while the turn is the same, so the bodies receive the same part objects. A turn that
  // isn't inline is one whole part, which makes `split` false.
  const parts = useMemo(() => (inline ? turnParts(turn) : [wholePart(turn)]), [turn, inline]);
  const links = useStepLinks(inputs);
  const split = parts.length > 1;
  useReplyViewed(inputs);

  return (
    <StepLinksContext value={links}>
      <div className={styles.parts}>
        {parts.map((part) => {
          if (part.kind === 'user') return <SteeredTurn key={part.id} part={part} inputs={inputs} />;
          // The choice follows from the part's key, so a part doesn't change its component between
          // renders. If it did, React would mount it anew and lose whether its work was open.
          const Body = part.key === 'turn' ? FirstPart : AgentTurnBody;
          return <Body key={part.key} part={part} inputs={inputs} split={split} />;
        })}
      </div>
    </StepLinksContext>
  );
});

/** The part that says which message the turn answers, and to which a later quote jumps. */
function FirstPart({ part, inputs, split }: { part: WorkerPart; inputs: TurnInputs; split: boolean }) {
  const { reply } = inputs;
  // `useReply()` must come first: after the `&&` it would be skipped for some replies, and a hook
  // has to run on every render. The bubble is used only where this part is also the last.
  const quote = useReply() && reply?.replyTo && <ReplyQuote replyTo={reply.replyTo} />;
  return (
    <ReplyFrame message={reply}>
      <AgentTurnBody
        part={part}
        inputs={inputs}
        split={split}
        quote={quote}
        bubble={part.last && Boolean(quote)}
      />
    </ReplyFrame>
  );
}

/**
 * Files are shown only where `outputs` is given, because its session id is needed to draw them.
 */
function SteeredTurn({ part, inputs: { turn, outputs } }: { part: UserPart; inputs: TurnInputs }) {
  const { message, text, at, ring, read, takenAt, pending } = part;
  return (
    <UserTurn
      {...sentText({ ...message, text }, outputs?.sessionId)}
      timestamp={at}
      ring={ring}
      files={
        outputs &&
        message?.attachments && <SentFiles sessionId={outputs.sessionId} files={message.attachments} />
      }
      status={<ReadMark taken={read} at={takenAt} provider={turn.provider} />}
      waits={pending}
    />
  );
}

function useReplyViewed({
  turn: { provider, taskId, text, status, error },
  coreResultId,
  coreResultRanges,
}: TurnInputs) {
  // As an effect event the reporter stays out of the dependencies, so a new reporter function
  // doesn't send the report again.
  const report = useEffectEvent(useProductReporter());
  const isResult = Boolean(coreResultId || coreResultRanges?.length);
  // A boolean, so text that goes on growing doesn't run the effect again. Text of nothing but
  // spaces or line breaks doesn't count as viewed.
  const isViewed = provider === 'noriva' && isResult && status !== 'failed' && !error && /\S/.test(text);
  useEffect(() => {
    if (isViewed && taskId) report({ event: 'activation.ai_reply_viewed', properties: { taskId } });
  }, [isViewed, taskId]);
}
