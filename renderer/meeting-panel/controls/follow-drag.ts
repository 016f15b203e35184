/** The window moves under the pointer while it is dragged, so a drag is measured on the screen and not in the page. */
import { swallowClick } from '../../kit/page/swallow-click.ts';

const DRAG_SLOP = 4;

/** What is pressed, typed in, scrolled or dragged for its own sake. */
export const HANDLE_EXCLUDES = 'button:not([data-grip]), textarea, input, [role="menu"], [data-no-drag]';

type Move = (dx: number, dy: number, done: boolean) => void;

/** Answers the function that ends it. */
export function followDrag(surface: HTMLElement, move: Move, excluded?: string): () => void {
  let tracking: AbortController | undefined;

  function press({ button, target, screenX, screenY }: PointerEvent): void {
    if (button !== 0 || (excluded && target instanceof Element && target.closest(excluded))) return;
    tracking?.abort();
    tracking = new AbortController();
    const { signal } = tracking;
    const offsetOf = (event: PointerEvent) => [event.screenX - screenX, event.screenY - screenY] as const;
    let moved: readonly [dx: number, dy: number] | undefined;

    function follow(event: PointerEvent): void {
      if ((event.buttons & 1) === 0) {
        end(event);
        return;
      }
      if (!moved && Math.hypot(...offsetOf(event)) < DRAG_SLOP) return;
      if (!moved) surface.setPointerCapture(event.pointerId);
      moved = offsetOf(event);
      move(...moved, false);
    }

    /** Tells the core that the drag is over, also where the release itself was never seen. */
    function end(event: PointerEvent): void {
      tracking?.abort();
      if (!moved) return;
      const [dx, dy] = event.type === 'pointerup' ? offsetOf(event) : moved;
      move(dx, dy, true);
      swallowClick();
    }

    addEventListener('pointermove', follow, { signal });
    addEventListener('pointerup', end, { signal });
    addEventListener('pointercancel', end, { signal });
  }

  surface.addEventListener('pointerdown', press);
  return () => {
    tracking?.abort();
    surface.removeEventListener('pointerdown', press);
  };
}
