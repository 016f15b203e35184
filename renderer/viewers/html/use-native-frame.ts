/**
 * Keeps the core's view of an HTML file over the box that the page leaves free for it. The core can't know how the
 * page scrolls and what opens over the box, so the page looks at every frame, and tells the core of what changed.
 */
import { useEffect, useState } from 'react';
import type { HtmlSource, Rectangle } from '../../../main/files/html-frame.ts';
import { useApi } from '../../kit/api.tsx';
import { isWindows } from '../../kit/platform.ts';
import { createFrameRequests, type FrameState, type SeenBox } from './frame-requests.ts';
import { coveredBy, type Placing, seenPartOf } from './seen-part.ts';

/** What may have put something over the box, or taken it away. */
const COVERING_CHANGES: MutationObserverInit = {
  childList: true,
  subtree: true,
  attributes: true,
  attributeFilter: ['class', 'style', 'hidden', 'open', 'aria-expanded'],
};

export function useNativeFrame(box: HTMLElement | null, source: HtmlSource): FrameState {
  const { files } = useApi();
  const [frame, setFrame] = useState<FrameState>({});
  const key = JSON.stringify(source);

  useEffect(() => {
    if (!box) return;
    const requests = createFrameRequests({
      source: JSON.parse(key),
      frameId: crypto.randomUUID(),
      place: files.htmlFrame,
      show: setFrame,
    });
    const stop = followBox(box, requests.tell);
    return () => {
      stop();
      requests.close();
    };
  }, [box, key, files]);

  return frame;
}

/** A Mac may draw the whole view where only a part of the box is in sight, over whatever lies around it. */
function isTooLarge({ bounds, contentBounds = bounds }: Placing): boolean {
  const isCut = contentBounds.width > bounds.width || contentBounds.height > bounds.height;
  return isCut && !isWindows;
}

/** Tells at every frame where the box is seen, for as long as it is in view. */
function followBox(box: HTMLElement, tell: (seen: SeenBox) => void): () => void {
  let isInView = false;
  let pending = 0;
  let hasChanged = true;
  let probed: { at: string; covered: boolean } | undefined;

  function covered(bounds: Rectangle): boolean {
    const at = JSON.stringify(bounds);
    if (hasChanged || probed?.at !== at) probed = { at, covered: coveredBy(box, bounds) };
    hasChanged = false;
    return probed.covered;
  }

  function look() {
    pending = 0;
    const seen = seenPartOf(box);
    if (!seen) tell({ bounds: null });
    else tell({ ...seen, ...((isTooLarge(seen) || covered(seen.bounds)) && { covered: true }) });
    if (isInView) lookSoon();
  }

  function lookSoon() {
    pending ||= requestAnimationFrame(look);
  }

  const changes = new MutationObserver(() => {
    hasChanged = true;
    lookSoon();
  });
  changes.observe(document.body, COVERING_CHANGES);
  const view = new IntersectionObserver((entries) => {
    isInView = entries.at(-1)?.isIntersecting ?? false;
    lookSoon();
  });
  view.observe(box);
  look();

  return () => {
    cancelAnimationFrame(pending);
    changes.disconnect();
    view.disconnect();
  };
}
