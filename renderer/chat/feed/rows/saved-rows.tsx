/** The rows that a chat holds. However many they are, only one whose own record or standing changed is drawn again. */
import { memo, useEffectEvent, useLayoutEffect, useMemo } from 'react';
import type { OutgoingEcho } from '../../../../main/conversation/message-list/outgoing-echoes.ts';
import type { FollowTurn } from '../../../conversation/messages/agents/thread-folds.ts';
import type { Room } from '../../../conversation/rooms/room.ts';
import { FeedParts } from '../../../conversation/scroller/feed-parts.tsx';
import { useSame } from '../../../kit/data/use-same.ts';
import { useToday } from '../../../kit/page/use-today.ts';
import { taskOf } from '../../state/chat-turns.ts';
import type { FeedInputs } from '../feed-inputs.ts';
import { type FeedRow, feedRowsOf, receiptIdOf, sentToOf } from '../rules/feed-rows.ts';
import { findHandoffs, type HandoffPlaces, NO_HANDOFFS } from '../rules/handoff-places.ts';
import { ChatRow } from './chat-row.tsx';
import { FeedCardsContext, type RowSetting } from './row-setting.ts';
import type { Running } from './use-merged-row.ts';

const NONE: readonly never[] = [];

/**
 * RowList takes these one by one so that its memo can compare them. SavedRows builds the rows, and
 * the others pass through untouched.
 */
interface RowListProps {
  rows: readonly FeedRow[];
  room: Room;
  /** The turn that streams, while rows of its task are among these. */
  running?: Running;
  setting: RowSetting;
  meetingEndedAt?: string;
}

interface SavedRowsProps extends FeedInputs, Omit<RowListProps, 'rows'> {
  rows: readonly FollowTurn[];
  echoes: readonly OutgoingEcho[];
}

/**
 * Feeds the rows by two ways. What a row is goes down as props through RowList, and what its cards
 * need goes by context, so a change in the cards reaches the parts that read them without passing
 * the memo of each ChatRow.
 */
export function SavedRows(props: SavedRowsProps) {
  const { rows, echoes, proposals, meetingEndedAt, handoffCard, runCard, planCard } = props;
  // props.plans may be a new array with equal contents. Both memos below depend on it, so it is
  // steadied first.
  const plans = useSame(props.plans ?? NONE);
  const today = useToday();
  const all = useMemo(
    () => feedRowsOf(rows, { proposals, plans, echoes, meetingEndedAt, today }),
    [rows, proposals, plans, echoes, meetingEndedAt, today],
  );
  const found = useMemo(() => findHandoffs(rows, plans, proposals), [rows, plans, proposals]);
  useReportedHandoffs(found, props.onHandoffs);
  // The places are spread into a plain list so that useSame can compare contents. New rows that
  // change neither places nor recipients leave placed as it was.
  const placed = useSame(
    useMemo(() => ({ places: [...found.places], sentTo: sentToOf(rows) }), [found, rows]),
  );
  // Turns the lists back into a map and a set for lookup. The context value changes only with
  // placed or one of the card functions, and each change draws all its readers again.
  const cards = useMemo(
    () => ({
      handoffCard,
      runCard,
      planCard,
      places: new Map(placed.places),
      sentTo: new Set(placed.sentTo),
    }),
    [handoffCard, runCard, planCard, placed],
  );

  return (
    <FeedCardsContext value={cards}>
      <RowList
        rows={all}
        room={props.room}
        running={props.running}
        setting={props.setting}
        meetingEndedAt={meetingEndedAt}
      />
    </FeedCardsContext>
  );
}

const RowList = memo(function RowList({ rows, room, running, setting, meetingEndedAt }: RowListProps) {
  // Without a running turn this is undefined and equals the missing task id of some rows. That
  // does no harm, as running is undefined then too.
  const task = running && taskOf(running.turn);

  // Gives each row only what concerns it. The end of the meeting and the running turn go to the
  // rows that show them and are undefined for the others, whose memo then holds.
  function drawn({ key, endsMeeting, ...standing }: FeedRow) {
    // The room changes with each read mark. A row gets only an id, and only while the room has
    // marks for it, so most changes of the room leave its props equal.
    const receipt = receiptIdOf(standing.row);
    return (
      <ChatRow
        key={key}
        {...standing}
        setting={setting}
        meetingEndedAt={endsMeeting ? meetingEndedAt : undefined}
        receipt={receipt && room.readBy.has(receipt) ? receipt : undefined}
        running={standing.row.taskId === task ? running : undefined}
      />
    );
  }

  return <FeedParts rows={rows} draw={drawn} />;
});

/**
 * Tells the page where hand-offs stand: on mount, again when the contents change, and with an
 * empty report on unmount.
 */
function useReportedHandoffs({ newest, moved }: HandoffPlaces, onHandoffs: FeedInputs['onHandoffs']) {
  // Calls the latest onHandoffs without being a dependency, so a new callback alone causes no new
  // report.
  const tell = useEffectEvent(onHandoffs);
  const said = useSame(useMemo(() => ({ newest: [...newest], moved: [...moved] }), [newest, moved]));
  useLayoutEffect(() => {
    tell({ newest: new Map(said.newest), moved: new Map(said.moved) });
  }, [said]);
  // Kept apart from the effect above, with no dependencies, so that its cleanup runs only on
  // unmount. As a cleanup of the other, it would send an empty report before each new one.
  useLayoutEffect(() => () => tell(NO_HANDOFFS), []);
}
