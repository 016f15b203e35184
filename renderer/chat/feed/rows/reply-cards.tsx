/** What stands under a reply's words. Each card holds what others wrote, so each may fail to draw by itself. */
import { memo } from 'react';
import type { TranscriptTurn } from '../../../../main/library/transcript/transcript-turn.ts';
import { replyCardId } from '../../../conversation/card-anchors.ts';
import { AskWaiting } from '../../../conversation/follow-ups/ask-waiting.tsx';
import { PlusChips } from '../../../conversation/messages/sent/plus-chips.tsx';
import { AddToNotesButton } from '../../../conversation/reply-tools/add-to-notes-button.tsx';
import { CardBoundary } from '../../../kit/cards/card-boundary.tsx';
import { ToolApproval } from '../../cards/approval/tool-approval.tsx';
import { ChatArtifacts } from '../../cards/artifacts/chat-artifacts.tsx';
import { ConnectorAuthorization } from '../../cards/authorization/connector-authorization.tsx';
import { PlaceMaps } from '../../cards/places/place-maps.tsx';
import { ActionReceipts } from '../../cards/receipts/action-receipts.tsx';
import { MemoryReceipts } from '../../cards/receipts/memory-receipts.tsx';
import type { PendingChatTurn } from '../../state/chat-turns.ts';
import { HandoffCard, ProposedPlan } from './page-cards.tsx';
import type { RowSetting } from './row-setting.ts';

/**
 * row and words come apart because they differ while a reply streams: ReplyRow gives the row as
 * saved, but the words of the merged one.
 */
interface SavedCardsProps {
  row: TranscriptTurn;
  /** The row's words, with those that still stream into it. */
  words: string;
  setting: RowSetting;
}

/**
 * With proposals, a hand-off leaves only the chips of its sources here, since ReplyRow already
 * sets its card among the words. Without them, each hand-off gets a full card below. The order of
 * the blocks is the order on the page, and a kind that the row doesn't have adds nothing.
 */
export function SavedCards({ row, words, setting: { chatId, proposals, onOpenMemory } }: SavedCardsProps) {
  const { handoffs = [], plans = [], ask, places, receipts, remembered } = row;
  return (
    <>
      {proposals &&
        handoffs.map(
          (handoff) => handoff.sources && <PlusChips key={replyCardId(handoff)} sources={handoff.sources} />,
        )}
      <AddToNotesButton text={words} at={row.finishedAt ?? row.timestamp} />
      {artifactsOf(row)}
      {!proposals &&
        handoffs.map((handoff) => (
          <CardBoundary key={replyCardId(handoff)} of={handoff}>
            <HandoffCard handoff={handoff} />
          </CardBoundary>
        ))}
      {plans.map((plan) => (
        <CardBoundary key={plan.planId} of={plan}>
          <ProposedPlan plan={plan} />
        </CardBoundary>
      ))}
      {authorizationsOf(row, chatId)}
      {ask && <AskWaiting chatId={chatId} ask={ask} />}
      {approvalsOf(row, chatId)}
      {places && <PlaceMaps sessionId={chatId} searches={places} />}
      {receipts && <ActionReceipts receipts={receipts} />}
      {remembered && <MemoryReceipts receipts={remembered} onEdit={onOpenMemory} />}
    </>
  );
}

/**
 * The three kinds that a saved row and a running turn both carry, so the helpers below serve
 * either one.
 */
type Cards = Pick<PendingChatTurn, 'authorizations' | 'approvals' | 'artifacts'>;

/**
 * RunningReply draws at each streamed word, and memo keeps the cards out of that. It works because
 * each list is passed as a prop of its own: the rest object is new at each call, and as a single
 * prop it would never compare equal. Without a session id the authorizations and approvals are
 * held back, as their cards need it; artifacts don't.
 */
export const RunningCards = memo(function RunningCards({
  sessionId,
  ...cards
}: Cards & { sessionId?: string }) {
  return (
    <>
      {sessionId && authorizationsOf(cards, sessionId)}
      {sessionId && approvalsOf(cards, sessionId)}
      {artifactsOf(cards)}
    </>
  );
});

/**
 * One event can ask for several apps, so the event id alone wouldn't be a unique key: 'e1 mail'
 * and 'e1 calendar' stay two cards.
 */
function authorizationsOf({ authorizations }: Cards, sessionId: string) {
  return authorizations?.map((card) => (
    <CardBoundary key={`${card.eventId} ${card.app}`} of={card}>
      <ConnectorAuthorization sessionId={sessionId} auth={card} />
    </CardBoundary>
  ));
}

/**
 * The function call's id does the same here, for an event with more than one call to approve. A
 * boundary around each card keeps the others standing if one can't be drawn.
 */
function approvalsOf({ approvals }: Cards, sessionId: string) {
  return approvals?.map((card) => (
    <CardBoundary key={`${card.eventId} ${card.functionCallId}`} of={card}>
      <ToolApproval sessionId={sessionId} card={card} />
    </CardBoundary>
  ));
}

/**
 * All artifacts go to one component as a list. Only a missing list draws nothing; an empty one
 * still mounts it.
 */
function artifactsOf({ artifacts }: Cards) {
  return artifacts && <ChatArtifacts artifacts={artifacts} />;
}
