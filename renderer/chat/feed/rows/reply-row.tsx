/** A saved reply of the product AI. */
import { Fragment, type ReactNode, useMemo } from 'react';
import { threadsIn } from '../../../../main/conversation/message/reference-tokens.ts';
import type { Handoff } from '../../../../main/library/transcript/handoff.ts';
import { replyCardId } from '../../../conversation/card-anchors.ts';
import { turnReply } from '../../../conversation/messages/agents/thread-folds.ts';
import { AgentTurnView } from '../../../conversation/turn/agent-turn-view.tsx';
import { agentProductName } from '../../../kit/threads/agent-names.ts';
import { t } from '../../../kit/translator.ts';
import { savedWork } from '../rules/turn-records.ts';
import { useUndo } from '../use-undo.ts';
import type { RowProps } from './chat-row.tsx';
import { HandoffChip } from './page-cards.tsx';
import { Receipt } from './receipt.tsx';
import { SavedCards } from './reply-cards.tsx';
import { useMergedRow } from './use-merged-row.ts';

const NONE: readonly never[] = [];

/**
 * Draws from two versions of the row. The merged one gives the words, the work and the result,
 * while SavedCards gets the saved one, because the cards of the running turn are drawn by
 * RunningCards under the live part.
 */
export function ReplyRow({ row: saved, setting, tag, receipt, running }: RowProps) {
  const { chatId, title, proposals } = setting;
  const row = useMergedRow(saved, running);
  const { handoffs = NONE, reply } = row;
  // Hand-offs count as part of the reply's work, and lend it the first one's message id, only in a
  // chat with proposals.
  const handed = proposals ? handoffs : NONE;
  const turn = useMemo(() => savedWork(row, handed), [row, handed]);
  // Until the running turn is 'completed', the result isn't reported as ready, even if the row
  // says that it is complete.
  const isStreaming = running !== undefined && running.turn.status !== 'completed';

  return (
    <AgentTurnView
      turn={turn}
      title={title}
      tag={tag && t(tag)}
      reply={turnReply(row, 'noriva')}
      messageId={handed[0]?.messageId}
      {...(handoffs.length > 0 && handoffsAmongWords(row.text, handoffs, proposals))}
      coreResultId={row.resultId}
      coreResultVersion={row.resultVersion}
      coreResultReady={row.resultComplete === true && !isStreaming}
      status={receipt && <Receipt id={receipt} handoffs={handoffs} />}
      rate={reply && { sessionId: chatId, ...reply }}
      onUndo={useUndo(chatId)}
      after={<SavedCards row={saved} words={row.text} setting={setting} />}
    />
  );
}

/** A thread that the words name stands in its place. As chips, the others stand before the words. */
function handoffsAmongWords(text: string, handoffs: readonly Handoff[], asChips: boolean) {
  // Say A, B and C were handed work and the words name B. As chips, B's stands in the words and
  // those of A and C go before them. Otherwise B's place takes the agent's product name, and A and
  // C are left to the cards below.
  const named = new Set(threadsIn(text));
  // Compared by identity with the first of the same array, so just one chip leaves out its message
  // id.
  const shown = (handoff: Handoff): ReactNode =>
    asChips ? (
      <HandoffChip handoff={handoff} first={handoff === handoffs[0]} />
    ) : (
      agentProductName(handoff.provider)
    );
  const inWords = handoffs.filter(({ conversationId }) => named.has(conversationId));
  const before = asChips ? handoffs.filter((handoff) => !inWords.includes(handoff)) : NONE;
  return {
    threads: Object.fromEntries(inWords.map((handoff) => [handoff.conversationId, shown(handoff)])),
    mention:
      before.length > 0
        ? before.map((handoff) => <Fragment key={replyCardId(handoff)}>{shown(handoff)} </Fragment>)
        : undefined,
  };
}
