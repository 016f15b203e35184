/*
 * Draws one row of the feed, whatever its kind. ChatRow sets the day and the end of a meeting
 * above the row and puts a boundary around its body, and RowBody picks the component from the
 * record and the chat's setting. The checks run from the most special kind to the plainest, and
 * the first that fits wins. What the chosen row needs travels on in the same props.
 */
import { memo } from 'react';
import { AgentMessageTurn } from '../../../conversation/messages/agents/agent-message-turn.tsx';
import { Divider } from '../../../conversation/messages/divider.tsx';
import { CardBoundary } from '../../../kit/cards/card-boundary.tsx';
import { formatTime } from '../../../kit/formats/time.ts';
import { t } from '../../../kit/translator.ts';
import { RefusedTurn } from '../../../kit/usage/usage-notices.tsx';
import styles from '../feed.module.css';
import { type FeedRow, isByUser } from '../rules/feed-rows.ts';
import { NorivaAuthor } from './noriva-author.tsx';
import { RunCard } from './page-cards.tsx';
import { ReplyRow } from './reply-row.tsx';
import type { RowSetting } from './row-setting.ts';
import { FromThreadRow, ToThreadsRow } from './thread-rows.tsx';
import type { Running } from './use-merged-row.ts';
import { UserRow } from './user-row.tsx';

/**
 * RowList uses up the two omitted fields: key becomes React's key, and endsMeeting decides which
 * row gets meetingEndedAt.
 */
export interface RowProps extends Omit<FeedRow, 'key' | 'endsMeeting'> {
  setting: RowSetting;
  /** Given to the first row after the meeting. */
  meetingEndedAt?: string;
  /** The id of its read marks, while the room has any for it. */
  receipt?: string;
  /** Given to the rows of the turn that streams. */
  running?: Running;
}

/**
 * Memo compares the props one by one, so setting, row and running must keep their identity between
 * draws. A setting built anew would draw each row of the chat again.
 */
export const ChatRow = memo(function ChatRow(props: RowProps) {
  const { row, day, meetingEndedAt } = props;
  return (
    <>
      {day && <Divider>{day}</Divider>}
      {meetingEndedAt && <Divider>{t('chat.meeting-ended', { time: formatTime(meetingEndedAt) })}</Divider>}
      <CardBoundary of={row}>
        <RowBody {...props} />
      </CardBoundary>
    </>
  );
});

/**
 * A refusal comes before a work card, and both come before the author is looked at, so neither can
 * end up as an ordinary message or reply.
 */
function RowBody(props: RowProps) {
  const { row, setting, underReply } = props;
  const { refusal, workCard, thread } = row;
  if (refusal)
    return (
      <div className={styles.block}>
        <NorivaAuthor timestamp={row.timestamp} />
        <RefusedTurn refusal={refusal} />
      </div>
    );
  if (workCard) {
    // Only a proposal gets a head of its own, and not when it stands under a reply, whose head
    // then serves for both.
    const isHeaded = workCard.kind === 'proposal' && !underReply;
    const header = isHeaded ? (
      <NorivaAuthor timestamp={workCard.at} tag={t('proposals.byline')} />
    ) : undefined;
    return (
      <div className={styles.block}>
        <RunCard card={workCard} header={header} />
      </div>
    );
  }
  // Messages to and from threads have rows of their own only with proposals on. Otherwise they go
  // on to the last line, as user message or reply.
  if (setting.proposals) {
    if (row.agentMessage)
      return <AgentMessageTurn row={row} onToggle={setting.onToggleFold} onOpen={setting.onOpenThread} />;
    if (thread?.by === 'thread') return <FromThreadRow {...props} author={thread.author} />;
    // A message that the product AI sent from a different chat fails this check and falls through
    // as well.
    if (thread?.by === 'noriva' && thread.source === setting.chatId) return <ToThreadsRow {...props} />;
  }
  return isByUser(row) ? <UserRow {...props} /> : <ReplyRow {...props} />;
}
