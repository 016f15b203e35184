/**
 * Whether a result is really before the user's eyes. A long chat has thousands of them, so all share one observer and
 * one timer, and only those that overlap the view are looked at. While none of these has anything left to tell, the
 * timer rests: a window is open all day.
 */
import { attending } from '../../../kit/page/presence.ts';
import { composerAreaOf, SCROLLER, topInset } from '../../scroller/scroller-marks.ts';

const RECHECK_MS = 250;

export interface Watcher {
  /** It has something left to tell. */
  isOwed: () => boolean;
  onSeen: () => void;
}

const watchers = new Map<Element, Watcher>();
const overlapping = new Set<Element>();
let watch: ReturnType<typeof startWatch> | undefined;
let timer: ReturnType<typeof setInterval> | undefined;

/** Wakes the timer: a result has changed, and may have something to tell again. */
export function keepLooking() {
  timer ??= setInterval(look, RECHECK_MS);
}

function rest() {
  clearInterval(timer);
  timer = undefined;
}

export function watchSight(element: Element, watcher: Watcher): () => void {
  watch ??= startWatch();
  watchers.set(element, watcher);
  watch.observer.observe(element);
  return () => {
    watchers.delete(element);
    overlapping.delete(element);
    watch?.observer.unobserve(element);
    if (watchers.size > 0) return;
    watch?.stop();
    watch = undefined;
  };
}

function startWatch() {
  // Without a root of its own the observer heeds every ancestor that clips.
  const observer = new IntersectionObserver((entries) => {
    for (const { target, isIntersecting } of entries) {
      if (isIntersecting && watchers.has(target)) overlapping.add(target);
      else overlapping.delete(target);
    }
    look();
  });

  /** The observer works for each of its elements in every frame, also where the browser passes over them. */
  function passOver(event: Event) {
    const { target } = event;
    if (!(event instanceof ContentVisibilityAutoStateChangeEvent && target instanceof Node)) return;
    for (const element of watchers.keys()) {
      if (!target.contains(element)) continue;
      overlapping.delete(element);
      observer.unobserve(element);
      if (!event.skipped) observer.observe(element);
    }
  }

  window.addEventListener('focus', look);
  document.addEventListener('visibilitychange', look);
  document.addEventListener('contentvisibilityautostatechange', passOver, true);
  return {
    observer,
    stop() {
      observer.disconnect();
      rest();
      window.removeEventListener('focus', look);
      document.removeEventListener('visibilitychange', look);
      document.removeEventListener('contentvisibilityautostatechange', passOver, true);
    },
  };
}

function look() {
  const owed = [...overlapping].filter((element) => watchers.get(element)?.isOwed());
  if (owed.length === 0) {
    rest();
    return;
  }
  keepLooking();
  if (!attending() || document.querySelector('[aria-modal="true"]')) return;
  for (const element of owed) if (isInBand(element)) watchers.get(element)?.onSeen();
}

function isInBand(element: Element): boolean {
  const box = element.getBoundingClientRect();
  const { top, bottom } = visibleBand(scrollRoot(element));
  const isDrawn = box.width > 0 && box.height > 0 && top < bottom;
  return isDrawn && box.bottom > top && box.top < bottom && box.right > 0 && box.left < window.innerWidth;
}

/** What of a scroller's height is on screen, and not under its top inset or the composer. */
function visibleBand(root: Element | undefined): { top: number; bottom: number } {
  if (!root) return { top: 0, bottom: window.innerHeight };
  const box = root.getBoundingClientRect();
  const band = { top: Math.max(0, box.top), bottom: Math.min(window.innerHeight, box.bottom) };
  if (!root.matches(SCROLLER)) return band;
  const area = composerAreaOf(root)?.getBoundingClientRect();
  return {
    top: band.top + topInset(root),
    bottom: area?.height ? Math.min(band.bottom, area.top) : band.bottom,
  };
}

export function scrollRoot(element: Element): Element | undefined {
  for (let parent = element.parentElement; parent; parent = parent.parentElement)
    if (getComputedStyle(parent).overflowY !== 'visible') return parent;
}
