/** How the scroller and what stands in it find each other in the page. */
import { END_THRESHOLD } from './following.ts';

/** A message of the user that may take the top of the view: it neither waits nor went to other threads. */
export const USER_TURN = '[data-user-turn]:not([data-waits], [data-elsewhere])';

export const SCROLLER = '[data-chat-scroller]';
export const COMPOSER_AREA = '[data-composer-area]';

export function scrollerOf(element: Element): HTMLElement | null {
  return element.closest<HTMLElement>(SCROLLER);
}

/** What floats over the scroller's lower edge. */
export function composerAreaOf(scroller: Element): HTMLElement | null {
  return scroller.parentElement?.querySelector<HTMLElement>(`:scope > ${COMPOSER_AREA}`) ?? null;
}

export function topInset(element: Element): number {
  return Number.parseFloat(getComputedStyle(element).paddingTop) || 0;
}

/**
 * Puts a card in the middle of the view at once. The browser would tell the scroller a frame later, and rows that are
 * drawn meanwhile would have it go back to the end that it still follows.
 */
export function jumpTo(card: Element) {
  card.scrollIntoView({ block: 'center' });
  scrollerOf(card)?.dispatchEvent(new Event('scroll'));
}

/**
 * Holds the view at a card that is to be read: though it may be the last one yet, the view doesn't follow what comes
 * after it.
 */
export function stayAt(card: Element) {
  jumpTo(card);
  const scroller = scrollerOf(card);
  if (!scroller || scroller.scrollHeight - scroller.scrollTop - scroller.clientHeight > END_THRESHOLD) return;
  scroller.scrollTop -= END_THRESHOLD + 1;
  scroller.dispatchEvent(new Event('scroll'));
}
