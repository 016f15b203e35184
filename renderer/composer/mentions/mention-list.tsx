/*
 * Draws the lines of the "@" list, and reports pointer moves and clicks to its parent, which owns
 * the lines and the highlight. Line keys tie the parts together: the virtual rows measure and
 * reveal by them, and a row's element id is the list's id plus its key, which is also what the
 * field gets as its active option. Rows are memoized, so a row is skipped only while its line and
 * callbacks keep their identity.
 */
import { memo, useId, useLayoutEffect, useMemo, useRef } from 'react';
import { useVirtualRows } from '../../kit/lists/use-virtual-rows.ts';
import { AgentMark } from '../../kit/marks/agent-mark.tsx';
import { useStableActions } from '../../kit/page/use-stable-actions.ts';
import { t } from '../../kit/translator.ts';
import { Offer, OfferList, OfferText } from '../offers/offer.tsx';
import { type FieldRef, useActiveOption } from '../offers/use-active-option.ts';
import type { MentionTarget } from '../recipients/mention-setup.ts';
import { isAvailable, type MentionLine, type TargetLine } from './mention-lines.ts';
import { targetWords } from './target-words.ts';

interface MentionListProps {
  lines: readonly MentionLine[];
  query?: string;
  /**
   * The key of a line, not its index, so it holds when the lines are read again.
   */
  highlighted?: string;
  /** The list scrolls to its highlight. It doesn't under the pointer, which would then lie on another row. */
  follows: boolean;
  field: FieldRef;
  onMove: (key: string) => void;
  onPick: (target: MentionTarget) => void;
}

/**
 * Target rows and heads aren't measured below, so this has to suit their drawn height; only notes
 * are measured.
 */
const LINE_HEIGHT = 30;

/** Who can be addressed. There may be thousands, so only the lines in sight are drawn. */
export function MentionList({ lines, query, highlighted, follows, field, onMove, onPick }: MentionListProps) {
  const id = useId();
  const scroller = useRef<HTMLElement>(null);
  const keys = useMemo(() => lines.map(({ key }) => key), [lines]);
  const { attach, measure, reveal, start, end, before, after } = useVirtualRows({
    keys,
    estimate: LINE_HEIGHT,
    scroller,
  });
  // The parent makes a new onMove at each render; passed on as it is, it would defeat the memo of
  // the rows.
  const actions = useStableActions({ onMove, onPick });
  const drawn = lines.slice(start, end);
  // A highlight that is scrolled out of the drawn slice has no element, so no id is given for it.
  useActiveOption(field, id, drawn.some(({ key }) => key === highlighted) ? id + highlighted : undefined);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another query is another list, read from its top
  useLayoutEffect(() => {
    // This effect has to stay above the next one: effects run in order, and a reset after the
    // reveal would scroll the highlight away again.
    if (scroller.current) scroller.current.scrollTop = 0;
  }, [query]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: after another query the same highlight stands elsewhere
  useLayoutEffect(() => {
    if (follows && highlighted) reveal(highlighted);
  }, [follows, highlighted, query, reveal]);

  // The padding stands in for the lines that are not drawn above and below the slice.
  return (
    <OfferList ref={attach} id={id} label={t('chat.mention-title')} hint={t('chat.mention-hint')}>
      <div role="presentation" style={{ paddingTop: before, paddingBottom: after }}>
        {drawn.map((line) =>
          line.kind === 'target' ? (
            <TargetRow
              key={line.key}
              id={id + line.key}
              line={line}
              selected={line.key === highlighted}
              {...actions}
            />
          ) : (
            <OfferText
              key={line.key}
              ref={line.kind === 'note' ? measure(line.key) : undefined}
              kind={line.kind}
            >
              {line.text}
            </OfferText>
          ),
        )}
      </div>
    </OfferList>
  );
}

interface TargetRowProps extends Pick<MentionListProps, 'onMove' | 'onPick'> {
  id: string;
  line: TargetLine;
  selected: boolean;
}

/**
 * When the highlight moves within the same lines, only the row that loses it and the row that
 * gains it are drawn again.
 */
const TargetRow = memo(function TargetRow({
  id,
  line: { key, target },
  selected,
  onMove,
  onPick,
}: TargetRowProps) {
  const { provider, ...words } = targetWords(target);
  // The selected row doesn't listen for pointer moves, which spares a state change for each move
  // within it.
  return (
    <Offer
      {...words}
      id={id}
      selected={selected}
      disabled={!isAvailable(target)}
      mark={<AgentMark provider={provider} size="xs" />}
      onPointerMove={selected ? undefined : () => onMove(key)}
      onClick={() => onPick(target)}
    />
  );
});
