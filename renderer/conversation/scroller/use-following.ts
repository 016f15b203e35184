import { useEffectEvent, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { createFollowing, type Following } from './following.ts';
import { scrollViewOf, shareSizes, watchScroller } from './watch-scroller.ts';

/** Keeps a scroller's view where it belongs, for as long as the four elements of `refs` are drawn. */
export function useFollowing(resetKey: unknown, follow: boolean) {
  const scrollerRef = useRef<HTMLDivElement>(null);
  const contentRef = useRef<HTMLDivElement>(null);
  const spacerRef = useRef<HTMLDivElement>(null);
  const areaRef = useRef<HTMLDivElement>(null);
  const following = useRef<Following<HTMLElement>>(undefined);
  const [away, setAway] = useState(false);
  const mayPin = useEffectEvent(() => !follow);

  useLayoutEffect(() => {
    const [scroller, content] = [scrollerRef.current, contentRef.current];
    const [spacer, area] = [spacerRef.current, areaRef.current];
    if (!scroller || !content || !spacer || !area) return;
    const elements = { scroller, content, spacer, area };
    following.current ??= createFollowing(scrollViewOf(elements), setAway);
    shareSizes(elements);
    return watchScroller(elements, following.current, () => mayPin());
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each new key starts the view afresh
  useLayoutEffect(() => following.current?.reset(), [resetKey]);

  const operations = useMemo(
    () => ({
      headForEnd: () => following.current?.headForEnd(),
      now: () => following.current?.now() ?? false,
      rememberHistory: (sent?: { taskId?: string }) => following.current?.rememberHistory(sent),
      preparePinRelease: () => following.current?.preparePinRelease() ?? (() => {}),
    }),
    [],
  );
  const refs = { scroller: scrollerRef, content: contentRef, spacer: spacerRef, area: areaRef };
  return { refs, away, ...operations };
}
