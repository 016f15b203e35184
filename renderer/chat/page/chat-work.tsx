/*
 * Gathers what stands above the composer from the page's state: the rows of the tray, the notices
 * and the plans that wait for an answer. Rows already at work in the feed are left out first, then
 * a pane gets a plain tray and the page a fuller one with plans and what needs the user. An error
 * from the chain lines comes back up as a notice in the tray.
 */
import { useMemo, useState } from 'react';
import { ActiveChainLines } from '../../conversation/chains/active-chain-lines.tsx';
import { IdleReturnNotice } from '../../conversation/main-chat/idle-return-notice.tsx';
import { useLeftConversation } from '../../conversation/main-chat/left-conversation.ts';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { useStableActions } from '../../kit/page/use-stable-actions.ts';
import { useNeedsYou } from '../../kit/status/needs-you.ts';
import { pendingTrayRows } from '../../work/tray/rules/tray-entries.ts';
import { WorkTray } from '../../work/tray/work-tray.tsx';
import type { ChatPage } from './use-chat-page.ts';

/**
 * One shared array, so that a memo which depends on it doesn't see a new value with each drawing.
 */
const NONE: never[] = [];

/** Above the composer: what agents do for this chat, the page's notices, and the chains that run in it. */
export function ChatWork({ page }: { page: ChatPage }) {
  const { props, shown, members, proposalsOn, openRow } = page;
  const roomId = shown.record?.id;
  // Kept with the room it happened in: after a switch to another chat the ids differ and the error
  // is hidden, with no reset needed.
  const [failure, setFailure] = useState<{ roomId: string; text?: string }>();
  const chainError = failure?.roomId === roomId && failure?.text;
  const left = useLeftConversation();
  const needsYou = useNeedsYou();
  const rows = useTrayRows(page);
  const plans = usePlans(page);
  const { onOpen } = useStableActions({ onOpen: openRow });

  // Absent notices are undefined or false here and are filtered out, which leaves an empty array
  // if there are none.
  const notices = [
    chainError && <InlineError key="chain">{chainError}</InlineError>,
    page.followUps.notice,
    shown.isMainPage && left && <IdleReturnNotice key="left" left={left} />,
  ].filter(Boolean);
  const tray = { members, linked: props.companion?.id, notices, onOpen };

  return (
    <>
      {props.pane ? (
        <WorkTray {...tray} rows={members ? rows : NONE} />
      ) : (
        <WorkTray
          {...tray}
          {...plans}
          rows={rows}
          needsYou={needsYou}
          onOpenNeedsYou={props.onOpenNeedsYou}
        />
      )}
      {proposalsOn && roomId && (
        <ActiveChainLines roomId={roomId} onError={(text) => setFailure({ roomId, text })} />
      )}
    </>
  );
}

/** A thread that the feed shows at work isn't shown twice, unless it needs the user. */
function useTrayRows({ conversations, reports: { working } }: ChatPage) {
  return useMemo(() => {
    // The working sessions arrive as one string parted by spaces. With "a b", the rows a and b are
    // dropped unless their needsYou is above 0.
    const inFeed = new Set(working.split(' '));
    return conversations.filter(({ sessionId, needsYou }) => needsYou > 0 || !inFeed.has(sessionId));
  }, [conversations, working]);
}

function usePlans({ agents: { plans = NONE }, shown: { id }, proposalsOn }: ChatPage) {
  // With proposals off, the plans pass through unfiltered and there are no steps. With them on,
  // only this chat's plans count, and the steps are derived from those.
  return useMemo(() => {
    if (!proposalsOn) return { asks: plans };
    const asks = plans.filter(({ sessionId }) => sessionId === id);
    return { asks, steps: pendingTrayRows(asks) };
  }, [plans, id, proposalsOn]);
}
