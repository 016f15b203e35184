/** What a row needs to know of its neighbours, as plain values: it is drawn again only when one of them changes. */
import type { PlanRecord } from '../../../../main/agents/messages/plan-record.ts';
import { instantOf } from '../../../../main/base/values/instants.ts';
import { isUserAuthor } from '../../../../main/conversation/events/session-event.ts';
import type { OutgoingEcho } from '../../../../main/conversation/message-list/outgoing-echoes.ts';
import type { TranscriptTurn } from '../../../../main/library/transcript/transcript-turn.ts';
import { replyCardId } from '../../../conversation/card-anchors.ts';
import type { FollowTurn } from '../../../conversation/messages/agents/thread-folds.ts';
import { formatDayLabel } from '../../../kit/formats/time.ts';

export interface FeedRow {
  key: string;
  row: FollowTurn;
  /** The label of the day that begins with it. */
  day?: string;
  /** The meeting that the chat is about ended just before it. */
  endsMeeting?: boolean;
  /** A reply's tag, as the key of its text. */
  tag?: 'proposals.byline' | 'proposals.draft.waiting';
  /** The reply above it carries the product AI's head already. */
  underReply?: boolean;
  /** It is an echo, which the saved message will replace. */
  onItsWay?: boolean;
}

interface Surroundings {
  proposals: boolean;
  plans: readonly PlanRecord[];
  echoes: readonly OutgoingEcho[];
  meetingEndedAt?: string;
  today: Date;
}

export function isByUser({ author = '' }: TranscriptTurn): boolean {
  return isUserAuthor(author);
}

/** The messages on their way to other threads, as rows, until their saved copies are there. */
export function withEchoes(
  rows: readonly FollowTurn[],
  echoes: readonly OutgoingEcho[],
): readonly FollowTurn[] {
  const unsaved = echoes.filter(
    ({ messageId }) => !rows.some(({ thread }) => thread?.messageId === messageId),
  );
  if (unsaved.length === 0) return rows;
  const rowOf = ({ text, at, source, messageId, to }: OutgoingEcho): FollowTurn => ({
    author: 'user',
    text,
    timestamp: at,
    thread: { by: 'user', source, messageId, to },
  });
  return [...rows, ...unsaved.map(rowOf)];
}

export function feedRowsOf(rows: readonly FollowTurn[], around: Surroundings): FeedRow[] {
  const { proposals, plans, echoes, meetingEndedAt, today } = around;
  const proposed = new Set(plans.filter(({ status }) => status === 'proposed').map(({ id }) => id));
  const travelling = new Set<unknown>(
    echoes.filter(({ failed }) => !failed).map(({ messageId }) => messageId),
  );
  const meetingEnd = instantOf(meetingEndedAt) ?? Number.NaN;
  const times = rows.map(({ timestamp }) => instantOf(timestamp) ?? Number.NaN);
  const days = times.map((time) => new Date(time).setHours(0, 0, 0, 0));
  const keys = new Set<string>();

  function tagOf({ plans = [], approvals = [] }: FollowTurn, next?: FollowTurn): FeedRow['tag'] {
    if (next?.workCard?.kind === 'proposal') return 'proposals.byline';
    const waits =
      plans.some(({ planId }) => proposed.has(planId)) ||
      approvals.some(({ status }) => status === 'pending');
    return waits ? 'proposals.draft.waiting' : undefined;
  }

  return rows.map((row, index) => {
    const above = rows[index - 1];
    const key = keyOf(row, index, keys);
    keys.add(key);
    return {
      key,
      row,
      day: days[index] === days[index - 1] ? undefined : formatDayLabel(row.timestamp, today) || undefined,
      endsMeeting:
        (times[index - 1] ?? Number.NaN) < meetingEnd && meetingEnd <= (times[index] ?? Number.NaN),
      tag: proposals ? tagOf(row, rows[index + 1]) : undefined,
      underReply: row.workCard && above && !isByUser(above) && !above.workCard && !above.agentMessage,
      onItsWay: row.position === undefined && travelling.has(row.thread?.messageId),
    };
  });
}

/** An echo and its saved copy are one row, and rows that are read in above leave every other in its place. */
function keyOf(
  { thread, position, timestamp, fold }: FollowTurn,
  index: number,
  taken: ReadonlySet<string>,
): string {
  if (fold) return `fold:${fold.id}`;
  if (thread?.messageId && !taken.has(thread.messageId)) return thread.messageId;
  return position === undefined ? `${timestamp}:${index}` : String(position);
}

/** The id under which the room knows who has read the row. */
export function receiptIdOf({
  thread,
  messageId,
  handoffs: [handoff] = [],
}: TranscriptTurn): string | undefined {
  return thread?.messageId ?? messageId ?? (handoff && replyCardId(handoff));
}

export function sentToOf(rows: readonly TranscriptTurn[]): string[] {
  return [...new Set(rows.flatMap(recipientsOf))];
}

export function recipientsOf({ thread }: TranscriptTurn): string[] {
  return thread?.to.flatMap(({ sessionId }) => sessionId ?? []) ?? [];
}
