/*
 * Feeds an engagement count from the page. Once the ref gets its element, an observer, a timer and
 * the focus and visibility events all lead to the same look, and the cleanup ends the count.
 */
import { type RefCallback, useCallback } from 'react';
import { useProductReporter } from '../../kit/data/product-reporter.ts';
import { attending } from '../../kit/page/presence.ts';
import { type ContentSurface, createEngagement } from './engagement.ts';

const LOOK_MS = 250;

/** Reports how long an element's content is looked at, while `ready`. */
export function useContentEngagement(
  sessionId: string,
  surface: ContentSurface,
  ready: boolean,
): RefCallback<HTMLElement> {
  const report = useProductReporter();
  // A changed dependency makes a new callback, so React cleans up the old count and starts another
  // on the same element. Without the memo each render would do so.
  return useCallback(
    (element: HTMLElement | null) => {
      if (!element || !ready) return;
      const engagement = createEngagement(sessionId, surface, report);
      let inView = false;
      const look = () => engagement.look(inView && attending(), performance.now());
      const observer = new IntersectionObserver((entries) => {
        // An element that merely touches the edge can intersect with a ratio of 0, which doesn't
        // count as in view.
        inView = entries.some(
          ({ isIntersecting, intersectionRatio }) => isIntersecting && intersectionRatio > 0,
        );
        look();
      });
      observer.observe(element);
      const timer = setInterval(look, LOOK_MS);
      const listening = new AbortController();
      const { signal } = listening;
      for (const name of ['focus', 'blur']) window.addEventListener(name, look, { signal });
      document.addEventListener('visibilitychange', look, { signal });
      look();
      return () => {
        // Tells of the stretch still running, which would otherwise go unreported.
        engagement.stop(performance.now());
        observer.disconnect();
        clearInterval(timer);
        listening.abort();
      };
    },
    [sessionId, surface, ready, report],
  );
}
