/**
 * Ties the rules of following to the page. A streamed word changes the content many times a second, so a batch of
 * changes costs one reading of the layout, and the feed is searched only when a turn of the user came or went.
 */
import { BEFORE_GLIDE } from '../../kit/page/glide-to.ts';
import { END_THRESHOLD, type Following, type ScrollView } from './following.ts';
import { topInset, USER_TURN } from './scroller-marks.ts';

/** A control that is scrolled into view comes to rest this far above the composer, clear of the to-latest button. */
const CLEARANCE = 48;

export interface ScrollerElements {
  scroller: HTMLElement;
  content: HTMLElement;
  spacer: HTMLElement;
  area: HTMLElement;
}

export function scrollViewOf({ scroller, content, spacer }: ScrollerElements): ScrollView<HTMLElement> {
  return {
    distanceToEnd: () => scroller.scrollHeight - scroller.scrollTop - scroller.clientHeight,
    scrollTo: (top) => scroller.scrollTo({ top }),
    scrollToEnd: () => scroller.scrollTo({ top: scroller.scrollHeight }),
    newestTurn: () => [...content.querySelectorAll<HTMLElement>(USER_TURN)].at(-1),
    isShown: (turn) => turn.isConnected,
    taskOf: (turn) => turn.dataset.taskId,
    placeOf(turn) {
      const { paddingTop, paddingBottom } = getComputedStyle(scroller);
      const start = turn.getBoundingClientRect().top - Number.parseFloat(paddingTop);
      const end = content.getBoundingClientRect().bottom + Number.parseFloat(paddingBottom);
      return {
        top: start - scroller.getBoundingClientRect().top + scroller.scrollTop,
        spare: Math.ceil(scroller.clientHeight - (end - start)),
      };
    },
    setSpacer(height) {
      spacer.style.height = `${height}px`;
    },
  };
}

/** Set on the two elements themselves: an inherited property would have every row styled anew. */
export function shareSizes({ scroller, area }: ScrollerElements) {
  const covered = area.offsetHeight - topInset(area);
  const scrollBar = scroller.offsetWidth - scroller.clientWidth;
  scroller.style.paddingBottom = `${covered}px`;
  scroller.style.scrollPaddingBottom = `${covered + CLEARANCE}px`;
  area.style.right = `${scrollBar}px`;
}

export function watchScroller(
  elements: ScrollerElements,
  following: Following<HTMLElement>,
  mayPin: () => boolean,
): () => void {
  const { scroller, content, area } = elements;
  let lastTop = scroller.scrollTop;
  let lastHeight = scroller.scrollHeight;

  function notePlace() {
    lastTop = scroller.scrollTop;
    lastHeight = scroller.scrollHeight;
  }

  const changes = new MutationObserver((records) => {
    const added = records.flatMap(({ addedNodes }) => [...addedNodes]);
    const removed = records.flatMap(({ removedNodes }) => [...removedNodes]);
    // A scroll is reported with the next frame: a word or a tick of the clock before that would undo it. Where
    // something went or shrank, it may be the browser that moved the view up, not the reader.
    const mayHaveShrunk = removed.length > 0 || scroller.scrollHeight < lastHeight;
    if (!mayHaveShrunk && scroller.scrollTop < lastTop) scrolled();
    if (added.some(holdsUserTurn) || removed.some(holdsUserTurn))
      following.turnsChanged((turn) => added.some((node) => node.contains(turn)), mayPin());
    else following.keepPlace();
    notePlace();
  });
  changes.observe(content, { childList: true, characterData: true, subtree: true });

  // The content too: a picture that gets its size and a list that folds change nothing in the page's elements.
  const sizes = new ResizeObserver((entries) => {
    if (entries.some(({ target }) => target !== content)) shareSizes(elements);
    following.keepPlace();
    notePlace();
  });
  for (const element of [scroller, content, area]) sizes.observe(element, { box: 'border-box' });

  function scrolled() {
    const top = scroller.scrollTop;
    following.scrolled(top < lastTop ? 'up' : 'down');
    lastTop = top;
    // The browser holds the view still while rows are put in above it, but not at the very top.
    if (top === 0) scroller.scrollTop = 1;
  }
  scroller.addEventListener('scroll', scrolled, { passive: true });

  /** A glide starts slowly: the next streamed word would end it while the view still counts as at the end. */
  function leaveEnd({ target }: Event) {
    if (!(target instanceof Element)) return;
    const isAbove = target.getBoundingClientRect().top < scroller.getBoundingClientRect().top;
    if (!isAbove) return;
    // Rows that have just come in above moved the view down.
    notePlace();
    scroller.scrollTop -= END_THRESHOLD + 1;
    scrolled();
  }
  content.addEventListener(BEFORE_GLIDE, leaveEnd);

  return () => {
    changes.disconnect();
    sizes.disconnect();
    scroller.removeEventListener('scroll', scrolled);
    content.removeEventListener(BEFORE_GLIDE, leaveEnd);
  };
}

function holdsUserTurn(node: Node): boolean {
  return node instanceof Element && (node.matches(USER_TURN) || node.querySelector(USER_TURN) !== null);
}
