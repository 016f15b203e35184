/** Bringing a card into view: the one of the thread beside, the one that a notification led to, or a plan's. */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { askCardId, isReplyCardId, planCardId, runCardId } from '../../conversation/card-anchors.ts';
import { jumpTo, stayAt } from '../../conversation/scroller/scroller-marks.ts';
import { endCardId } from '../../kit/threads/conversation-rows.ts';
import type { HandoffPlaces } from '../feed/rules/handoff-places.ts';
import type { NorivaViewProps, ThreadBeside } from '../page/noriva-view-props.ts';
import type { ChatPage } from '../page/use-chat-page.ts';

const REVEAL_MS = 5000;

/** Answers the card for which the feed is to read further back. */
export function useSoughtCard(page: ChatPage): string | undefined {
  const { companion, landOn } = page.props;
  useThreadBeside(page.props, page.reports.handoffs);
  usePlanReveal(page);
  const landing = useLanding(landOn, page.shown.route);
  return companion && isReplyCardId(companion.anchor) ? companion.anchor : landing;
}

/** The card that stands for the thread now, where that is another than the one it is anchored at. */
function newerAnchor({ id, anchor }: ThreadBeside, { newest, moved }: HandoffPlaces): string | undefined {
  return anchor === endCardId(id) ? newest.get(id) : moved.get(anchor);
}

/** The thread beside stays on its newest card. A page that opens with one goes to that card, once. */
function useThreadBeside({ companion, onMoveCompanion }: NorivaViewProps, handoffs: HandoffPlaces) {
  const anchor = companion?.anchor;
  const newer = companion && newerAnchor(companion, handoffs);
  const awaited = useRef(anchor);
  const move = useEffectEvent((from: string, to: string) => onMoveCompanion?.(from, to));

  useEffect(() => {
    if (anchor && newer) {
      if (awaited.current === anchor) awaited.current = newer;
      return move(anchor, newer);
    }
    if (awaited.current !== anchor) awaited.current = undefined;
    if (awaited.current === undefined) return;
    return whenDrawn([awaited.current], (card) => {
      awaited.current = undefined;
      jumpTo(card);
    });
  }, [anchor, newer]);
}

/** The card is sought in the chat that it was named for: any other would be read back to its beginning. */
function useLanding(landOn: NorivaViewProps['landOn'], route: string | undefined): string | undefined {
  const [sought, setSought] = useState<{ eventId: string; route?: string }>();
  useEffect(() => {
    if (landOn?.card) setSought({ eventId: landOn.card, route });
  }, [landOn, route]);

  const anchor = sought && sought.route === route ? runCardId(sought) : undefined;
  useEffect(() => {
    if (!anchor) return;
    return whenDrawn([anchor], (card) => {
      jumpTo(card);
      setSought(undefined);
    });
  }, [anchor]);
  return anchor;
}

function usePlanReveal({ props: { showPlan, pane, onTopic, onPlanShown }, shown }: ChatPage) {
  const [revealed, setRevealed] = useState<{ id: string }>();
  const asked = !pane && shown.list.status === 'ready' ? showPlan : undefined;

  const begin = useEffectEvent(({ id, sessionId }: NonNullable<typeof showPlan>) => {
    const isInMain = shown.chats.some((chat) => chat.main && chat.id === sessionId);
    if (sessionId !== shown.id) onTopic?.(isInMain ? undefined : sessionId);
    setRevealed({ id });
    onPlanShown?.();
  });
  useEffect(() => {
    if (asked) begin(asked);
  }, [asked]);

  useEffect(() => {
    if (!revealed) return;
    const stop = whenDrawn([planCardId(revealed.id), askCardId(revealed.id)], (card) => {
      stayAt(card);
      card.focus({ preventScroll: true });
    });
    const timer = setTimeout(stop, REVEAL_MS);
    return () => {
      stop();
      clearTimeout(timer);
    };
  }, [revealed]);
}

/**
 * Calls back once, a frame after one of the elements is there: until then the scroller may still be going to
 * the end of the rows that came with it. Answers how to stop.
 */
function whenDrawn(ids: string[], found: (element: HTMLElement) => void): () => void {
  const observer = new MutationObserver(look);
  let frame = 0;

  function look() {
    const element = ids.map((id) => document.getElementById(id)).find(Boolean);
    if (!element) return;
    observer.disconnect();
    frame = requestAnimationFrame(() => found(element));
  }

  observer.observe(document.body, { childList: true, subtree: true });
  look();
  return () => {
    observer.disconnect();
    cancelAnimationFrame(frame);
  };
}
