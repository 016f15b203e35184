/**
 * Keeps a transcript that grows on its newest line, until the reader scrolls up or is brought to lines that they
 * missed. What scrolls by itself is marked as such, so that it isn't taken for the reader's wish.
 */
import { createStore } from '../../kit/data/store.ts';
import { motionAllowed } from '../../kit/look/motion.ts';

/** So near to its end, the transcript counts as followed. */
const FOLLOW_SLACK = 24;

export interface FollowerView {
  /** The lines that there were when the reader left the newest one. None while it is followed. */
  seenAbove?: ReadonlySet<string>;
  /** It stands at the first of the missed lines, and hasn't been scrolled since. */
  atGap: boolean;
}

interface FollowerDeps {
  lineIds: () => readonly string[];
  /** The reader scrolled to the newest line. */
  reachedNewest: () => void;
}

export type Follower = ReturnType<typeof createFollower>;

export function createFollower({ lineIds, reachedNewest }: FollowerDeps) {
  const view = createStore<FollowerView>({ atGap: false });
  let pane: HTMLElement | undefined;
  let lastTop = 0;
  let isOwnScroll = false;

  const isFollowing = () => view.get().seenAbove === undefined;
  function change(next: FollowerView) {
    const { seenAbove, atGap } = view.get();
    if (seenAbove !== next.seenAbove || atGap !== next.atGap) view.set(next);
  }
  const leave = (atGap: boolean) => change({ seenAbove: view.get().seenAbove ?? new Set(lineIds()), atGap });

  function scrollItself(scroll: () => void) {
    isOwnScroll = true;
    scroll();
    requestAnimationFrame(() => {
      isOwnScroll = false;
    });
  }

  function stay() {
    const scrolled = pane;
    if (scrolled && isFollowing()) {
      scrollItself(() => {
        scrolled.scrollTop = scrolled.scrollHeight;
      });
    }
  }

  function onScroll() {
    // Out of sight it has no size, and is nowhere.
    if (!pane?.clientHeight) return;
    const { scrollTop, scrollHeight, clientHeight } = pane;
    const isUp = scrollTop < lastTop;
    const isAtNewest = scrollHeight - scrollTop - clientHeight <= FOLLOW_SLACK;
    lastTop = scrollTop;
    const atGap = isOwnScroll && view.get().atGap;
    if (isAtNewest && !atGap) change({ atGap });
    else if (isUp) leave(atGap);
    else change({ ...view.get(), atGap });
    if (isAtNewest && !isOwnScroll) reachedNewest();
  }

  return {
    view,

    /** The pane that scrolls, and the element in it that grows. */
    attach(scroller: HTMLElement, content: HTMLElement): () => void {
      pane = scroller;
      const sizes = new ResizeObserver(stay);
      for (const element of [scroller, content]) sizes.observe(element);
      scroller.addEventListener('scroll', onScroll, { passive: true });
      stay();
      return () => {
        sizes.disconnect();
        scroller.removeEventListener('scroll', onScroll);
        pane = undefined;
      };
    },

    toNewest() {
      pane?.scrollTo({ top: pane.scrollHeight, behavior: motionAllowed() ? 'smooth' : 'auto' });
      change({ atGap: false });
    },

    /** To a place that isn't the newest line, once the page is drawn. */
    goTo(bring: () => void, atGap = false) {
      leave(atGap);
      requestAnimationFrame(() => {
        scrollItself(bring);
        requestAnimationFrame(() => {
          // What is drawn there only now may be higher than it was thought to be.
          scrollItself(bring);
          // A place in sight beside the newest line moves nothing, so that no scroll tells of it.
          onScroll();
        });
      });
    },

    releaseGap: () => change({ ...view.get(), atGap: false }),

    /** The missed lines count as seen: somebody who was only brought there goes back to the newest. */
    caughtUp() {
      if (!view.get().atGap) return;
      change({ atGap: false });
      stay();
    },
  };
}
