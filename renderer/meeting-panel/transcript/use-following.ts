/** Keeps the transcript on its newest line until the reader scrolls away, or on the first line that they missed. */
import { useLayoutEffect, useMemo, useRef } from 'react';
import type { MissedMark } from './missed-lines.ts';
import type { Reader } from './reader.ts';

const FOLLOW_SLACK = 24;

export function useFollowing(reader: Reader | undefined) {
  const ref = useRef<HTMLDivElement>(null);
  const { follow, onScroll } = useMemo(() => createFollower(() => ref.current, reader), [reader]);

  useLayoutEffect(follow);
  useLayoutEffect(() => {
    const sizes = new ResizeObserver(follow);
    if (ref.current) sizes.observe(ref.current);
    return () => sizes.disconnect();
  }, [follow]);

  return { ref, onScroll };
}

function createFollower(viewOf: () => HTMLElement | null, reader: Reader | undefined) {
  let lastTop = 0;
  /** A mark is held at the top until the reader scrolls: the window is still growing when the panel opens. */
  let released: MissedMark | undefined;

  const missed = () => reader?.view.get().missed;
  const holdsMark = () => missed() !== undefined && missed() !== released;

  function follow(): void {
    const view = viewOf();
    if (!view?.clientHeight) return;
    holdGrey(view);
    if (holdsMark()) view.scrollTop = view.querySelector<HTMLElement>('[data-missed]')?.offsetTop ?? 0;
    else if (reader?.isFollowing() ?? true) view.scrollTop = view.scrollHeight;
    lastTop = view.scrollTop;
  }

  function onScroll(): void {
    const view = viewOf();
    if (!view?.clientHeight || (holdsMark() && view.scrollTop === lastTop)) return;
    released = missed();
    if (view.scrollTop + view.clientHeight >= view.scrollHeight - FOLLOW_SLACK) reader?.toNewest();
    else if (view.scrollTop < lastTop) reader?.leaveNewest();
    lastTop = view.scrollTop;
  }

  return { follow, onScroll };
}

/** The service often takes words back. The grey line then keeps its height, so that the lines above stand still. */
function holdGrey(view: HTMLElement): void {
  const grey = view.querySelector<HTMLElement>('[data-partial]');
  if (!grey) return;
  const below = view.scrollHeight - (grey.offsetTop + grey.offsetHeight);
  grey.style.minHeight = `${Math.max(0, Math.min(grey.offsetHeight, view.clientHeight - below))}px`;
}
