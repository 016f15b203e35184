/** One part of a turn from top to bottom: who, the work, the words, what it asks, and where it stands. */
import { type ReactNode, useState } from 'react';
import { turnOutputs } from '../../../main/conversation/files/conversation-files.ts';
import { Button } from '../../kit/controls/button.tsx';
import { onThis } from '../../kit/formats/device-wording.ts';
import { AgentMark } from '../../kit/marks/agent-mark.tsx';
import { t } from '../../kit/translator.ts';
import { Author } from '../messages/author.tsx';
import { OutputStrip } from '../outputs/output-strip.tsx';
import { MessageBasis } from '../replies/message-basis.tsx';
import { ReplyTools } from '../reply-tools/reply-tools.tsx';
import { RequestCard } from '../requests/request-card.tsx';
import { type PartStanding, partStanding } from './rules/part-standing.ts';
import { isInline, outsideFileCount, type ShownTurn, workName } from './rules/shown-turn.ts';
import type { WorkerPart } from './rules/turn-parts.ts';
import { LiveLine, TurnStatus } from './status/turn-status.tsx';
import { ControlButton } from './status/work-head.tsx';
import styles from './turn.module.css';
import type { TurnInputs } from './turn-inputs.ts';
import { FinishedWork, StepsList } from './turn-work.tsx';
import { TurnWords } from './words/turn-words.tsx';

interface AgentTurnBodyProps {
  part: WorkerPart;
  /** Those of the whole turn. What belongs to its end is drawn by the last part alone. */
  inputs: TurnInputs;
  /** The turn has more parts than this. */
  split: boolean;
  quote?: ReactNode;
  /** The quote and the words stand in one bubble. */
  bubble?: boolean;
}

/**
 * Works with two turns: `turn` is this part's share, `whole` the entire one. `partStanding`
 * settles where the status goes, and the words are made once and then placed either in the bubble
 * with the quote or on their own.
 */
export function AgentTurnBody({ part, inputs, split, quote, bubble }: AgentTurnBodyProps) {
  const { turn, last, from } = part;
  const { turn: whole, name = workName(turn.provider), remote, outputs, foldSteps } = inputs;
  const inline = isInline(turn, remote !== undefined);
  // Read at the first render alone: a later change of `inline` or `foldSteps` doesn't open or
  // close the work. It starts open where steps stand among the words, unless folding is asked for
  // or the product AI replies.
  const [expanded, setExpanded] = useState(inline && !foldSteps && turn.provider !== 'noriva');
  // The finished work's head and the list of steps share this one state, so they open and close
  // together.
  const unfolding = { turn, expanded, onToggle: () => setExpanded(!expanded) };
  const standing = partStanding(part, inputs);
  const completed = turn.status === 'completed';
  // Words are folded only in a completed turn, so nothing is hidden while more may come. The
  // mention goes to the last part, or a split turn would offer it several times.
  const words = (
    <TurnWords
      {...inputs}
      turn={turn}
      from={from}
      folded={completed && !expanded}
      mention={last ? inputs.mention : undefined}
    />
  );

  // The status over the words and the one in the foot exclude each other: this one needs a part
  // that isn't ongoing, and `foot` is set only for one that is. Files get a strip of their own
  // only where the turn isn't inline, since inline they already stand among the words. An undone
  // turn shows no strip.
  return (
    <div className={styles.turn} data-message-id={inputs.messageId} data-status={turn.status}>
      {!inputs.headless && <Head inputs={inputs} name={name} standing={standing} />}
      {!bubble && quote}
      {completed && (
        <FinishedWork
          {...unfolding}
          whole={whole}
          split={split && last}
          onOpenChanges={last ? inputs.onOpenChanges : undefined}
        />
      )}
      {!standing.ongoing && !completed && <TurnStatus {...inputs} turn={turn} />}
      {!inline && <StepsList {...unfolding} />}
      {bubble ? (
        <div className={styles.bubble}>
          {quote}
          {words}
        </div>
      ) : (
        words
      )}
      {!inline && outputs && !turn.undone && <OutputStrip {...outputs} outputs={turnOutputs(turn.items)} />}
      {last && <End inputs={inputs} name={name} standing={standing} turn={turn} />}
    </div>
  );
}

/**
 * What the head and the end share. `inputs.turn` is the whole turn here, so `End` takes the part's
 * own turn beside it.
 */
interface EdgeProps {
  inputs: TurnInputs;
  name: string;
  standing: PartStanding;
}

function Head({ inputs: { turn, title, tag, onControl }, name, standing }: EdgeProps) {
  // An ongoing part shows that it is at work in its foot, so its head isn't marked live as well. A
  // running turn seen from elsewhere has no such foot, and there the head says it.
  const live = turn.status === 'running' && !standing.ongoing;
  return (
    <Author
      avatar={<AgentMark provider={turn.provider} size="sm" />}
      name={name}
      title={title}
      live={live}
      timestamp={standing.time}
      tag={tag}
    >
      {standing.stopsInHead && onControl && (
        <span className={styles.stop}>
          <ControlButton control="stop" onControl={onControl} />
        </span>
      )}
    </Author>
  );
}

/**
 * Drawn by the last part alone, so a split turn gets one request card, one foot and one set of
 * reply tools. Where Stop stands in the head, `foot` is undefined and neither status line is
 * drawn.
 */
function End({ inputs, name, standing: { foot }, turn }: EdgeProps & { turn: ShownTurn }) {
  const { turn: whole, remote, requestElsewhere, onAnswer, modify, rate, reply, status } = inputs;
  const { request } = turn;
  // Also decides where `status` goes: inside the reply tools when there is finished text in its
  // own conversation, and by itself otherwise, so it appears once either way. The tools get the
  // whole turn's text, not just this part's.
  const completed = turn.status === 'completed';
  return (
    <>
      {request && !requestElsewhere && isInline(turn, remote !== undefined) && (
        <RequestCard
          request={request}
          agent={name}
          where={turn.requestWhere}
          noriva={turn.provider === 'noriva'}
          onAnswer={onAnswer && ((answer) => onAnswer(request, answer))}
          modify={modify}
        />
      )}
      {completed && <OutsideFiles count={outsideFileCount(whole.items)} onReveal={inputs.onRevealOutside} />}
      {reply && <MessageBasis message={reply} />}
      {inputs.after}
      {foot === 'live' && <LiveLine turn={turn} name={name} backgroundLine={inputs.backgroundLine} />}
      {foot === 'state' && <TurnStatus {...inputs} turn={turn} />}
      {completed && whole.text && !remote ? (
        <ReplyTools text={whole.text} rate={rate} reply={reply} read={status} />
      ) : (
        status
      )}
    </>
  );
}

/**
 * The separator and the link both depend on `onReveal`; without it the count stands alone.
 */
function OutsideFiles({ count, onReveal }: { count: number; onReveal?: () => void }) {
  if (count === 0) return null;
  return (
    <p className={styles.outside}>
      {t('agent.turn.outside-files', { count })}
      {onReveal && ' · '}
      {onReveal && (
        <Button kind="link" size="small" onClick={() => onReveal()}>
          {onThis(t('files.show-in-finder'))}
        </Button>
      )}
    </p>
  );
}
