import { beforeEach, expect, test, vi } from 'vitest';
import { createFollower } from './follower.ts';

const LINE = 50;

/** As much of a scrolled pane as a follower needs. It tells of a scroll only when something moved. */
class Pane extends EventTarget {
  lines = 20;
  clientHeight = 400;
  #top = 0;

  get scrollHeight() {
    return this.lines * LINE;
  }
  get scrollTop() {
    return this.#top;
  }
  set scrollTop(top: number) {
    const moved = Math.max(0, Math.min(top, this.scrollHeight - this.clientHeight));
    if (moved === this.#top) return;
    this.#top = moved;
    this.dispatchEvent(new Event('scroll'));
  }
}

let frames: (() => void)[] = [];
let resized = () => {};

function nextFrames() {
  while (frames.length > 0) for (const act of frames.splice(0)) act();
}

beforeEach(() => {
  frames = [];
  vi.stubGlobal('requestAnimationFrame', (act: () => void) => frames.push(act));
  vi.stubGlobal(
    'ResizeObserver',
    class {
      constructor(act: () => void) {
        resized = act;
      }
      observe() {}
    },
  );
});

function open(lines: number) {
  const pane = new Pane();
  pane.lines = lines;
  const reachedNewest = vi.fn();
  const lineIds = () => Array.from({ length: pane.lines }, (_, place) => `${place}`);
  const follower = createFollower({ lineIds, reachedNewest });
  follower.attach(pane as unknown as HTMLElement, pane as unknown as HTMLElement);
  nextFrames();
  return {
    follower,
    reachedNewest,
    scrollTo(top: number) {
      pane.scrollTop = top;
    },
    speak() {
      pane.lines++;
      resized();
      nextFrames();
    },
    fromEnd: () => pane.scrollHeight - pane.clientHeight - pane.scrollTop,
  };
}

test('only a reader who scrolls up leaves the newest line, and reaching it again follows it', () => {
  const { follower, reachedNewest, scrollTo, speak, fromEnd } = open(20);
  speak();
  expect([fromEnd(), reachedNewest.mock.calls.length]).toEqual([0, 0]);
  scrollTo(300);
  speak();
  scrollTo(600);
  expect([follower.view.get().seenAbove?.size, fromEnd()]).toEqual([21, 100]);
  scrollTo(680);
  expect([follower.view.get().seenAbove, reachedNewest.mock.calls.length]).toEqual([undefined, 1]);
  speak();
  expect(fromEnd()).toBe(0);
});

test.each([
  ['beside the newest one goes on following', 4, 0, false, true],
  ['far above it stays there', 20, 100, false, false],
  ['that was missed stays there, however near', 4, 0, true, false],
])('a reader brought to a line %s', (_, lines, top, atGap, isFollowing) => {
  const { follower, scrollTo, speak, fromEnd } = open(lines);
  follower.goTo(() => scrollTo(top), atGap);
  nextFrames();
  expect(follower.view.get().seenAbove === undefined).toBe(isFollowing);
  for (let count = 0; count < 9; count++) speak();
  expect(fromEnd() === 0).toBe(isFollowing);
});
