import { useLayoutEffect, useRef } from 'react';
import type { PanelState } from '../../../main/live/panel/panel-messages.ts';
import { bridge } from '../bridge.ts';
import styles from './cards.module.css';
import { EndingCard, MistakeCard, OtherCall } from './notices.tsx';
import { ProblemCard } from './problem-card.tsx';
import { PromptCard } from './prompt-card.tsx';

const CARD_MARGIN = 4;

/** A question or a notice in the pill's place. Whenever its size changes, the window is fitted to it. */
export function Card({ state }: { state: PanelState }) {
  const card = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => (card.current ? fitWindowTo(card.current) : undefined), []);

  return (
    <div ref={card} className={styles.card}>
      {state.kind === 'prompt' && <PromptCard prompt={state} />}
      {state.kind === 'problem' && <ProblemCard problem={state.problem} />}
      {state.kind === 'mistake' && <MistakeCard meetingId={state.meetingId} />}
      {state.kind === 'ending' && <EndingCard ending={state} />}
      {state.kind === 'meeting' && state.otherCall && (
        <OtherCall call={state.otherCall} className={styles.row} />
      )}
    </div>
  );
}

function fitWindowTo(card: HTMLElement): () => void {
  let fittedTo: { width: number; height: number } | undefined;

  function fitCard(): void {
    const box = card.getBoundingClientRect();
    const [width, height] = [Math.ceil(box.width), Math.ceil(box.height)];
    if (width === 0 || (width === fittedTo?.width && height === fittedTo.height)) return;
    fittedTo = { width, height };
    bridge.fit(width + 2 * CARD_MARGIN, height + 2 * CARD_MARGIN);
  }

  // A window that is still hidden draws no frame, and so tells of no size.
  fitCard();
  const sizes = new ResizeObserver(fitCard);
  sizes.observe(card);
  return () => sizes.disconnect();
}
