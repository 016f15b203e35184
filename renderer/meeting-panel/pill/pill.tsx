/*
 * Shows the folded meeting as a capsule that expands it and a button that ends it. The pointer's
 * moves go through useHover into the page's hovered store, and from there come back as the pill's
 * look; the same store decides whether the page sends a tooltip.
 */
import { type RefObject, useEffect, useRef } from 'react';
import { activeSourceWarning, type PanelMeeting } from '../../../main/live/panel/panel-messages.ts';
import { useStore } from '../../kit/data/store.ts';
import { bridge, t } from '../bridge.ts';
import { MeetingDot } from '../controls/meeting-dot.tsx';
import { page } from '../page.ts';
import { LevelBars } from './level-bars.tsx';
import styles from './pill.module.css';
import { pillName } from './pill-tooltip.ts';

/** A meeting at rest against the edge of the screen. */
export function Pill({ meeting }: { meeting: PanelMeeting }) {
  const hovered = useStore(page.hovered);
  const quiet = useStore(page.quiet);
  // A warning takes the place of the dot and keeps the capsule from fading, however quiet it is.
  const warns = activeSourceWarning(meeting) !== undefined;
  const pill = useRef<HTMLDivElement>(null);
  useHover(pill);

  return (
    <div ref={pill} className={styles.pill} data-hovered={hovered || undefined}>
      <button
        type="button"
        className={styles.capsule}
        data-grip
        data-paused={meeting.paused || undefined}
        data-faded={(quiet && !warns && !hovered) || undefined}
        aria-label={pillName(meeting, t)}
        onClick={() => bridge.act('expand')}
      >
        {warns ? <span className={styles.warning}>!</span> : <MeetingDot recording={!meeting.paused} />}
        <LevelBars />
      </button>
      <button
        type="button"
        className={styles.stop}
        aria-label={t('live-meeting.end')}
        title={t('live-meeting.end')}
        onClick={() => bridge.act('end')}
      />
    </div>
  );
}

/**
 * Notes whether the pointer is over the pill. Only the capsule begins that: until then, clicks on the stop button's
 * room belong to the window below.
 */
function useHover(pill: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    function follow({ target, buttons, pointerId }: PointerEvent): void {
      if (!(target instanceof Element)) return;
      // During a drag with the main button the pointer may run ahead of the pill; the captured
      // pointer keeps it hovered.
      const isDragged = (buttons & 1) === 1 && target.hasPointerCapture(pointerId);
      // Once hovered, the whole pill keeps it so, and the stop button can be reached.
      const staysOn = page.hovered.get() && pill.current?.contains(target) === true;
      page.hover(isDragged || staysOn || target.closest('[data-grip]') !== null);
    }
    const listening = new AbortController();
    const { signal } = listening;
    addEventListener('pointermove', follow, { signal });
    // Outside the page no pointermove comes to end the hover, so leaving ends it here.
    document.documentElement.addEventListener('pointerleave', () => page.hover(false), { signal });
    return () => listening.abort();
  }, [pill]);
}
