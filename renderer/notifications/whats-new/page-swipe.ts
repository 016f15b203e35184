/** Turns a page for each swipe over a trackpad, however far it goes on: the next one needs a pause first. */
const SWIPE_PX = 40;
const SWIPE_PAUSE_MS = 200;

export function createPageSwipe() {
  let distance = 0;
  let turned = false;
  let pause: ReturnType<typeof setTimeout> | undefined;

  function rest() {
    distance = 0;
    turned = false;
  }

  return {
    /** The way to turn, if this is the moment. */
    scroll({ deltaX, deltaY }: Pick<WheelEvent, 'deltaX' | 'deltaY'>): 1 | -1 | undefined {
      if (Math.abs(deltaX) <= Math.abs(deltaY)) return undefined;
      clearTimeout(pause);
      pause = setTimeout(rest, SWIPE_PAUSE_MS);
      if (turned) return undefined;
      distance += deltaX;
      if (Math.abs(distance) < SWIPE_PX) return undefined;
      turned = true;
      return distance > 0 ? 1 : -1;
    },
    end: () => clearTimeout(pause),
  };
}
