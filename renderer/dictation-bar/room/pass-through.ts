/** The window takes the mouse only over something to press. Everywhere else, clicks reach the application below. */
export function createPassThrough(setInteractive: (isInteractive: boolean) => void) {
  let isInteractive = false;
  let isPressed = false;

  /** Without an element, the pointer has left. */
  function pointAt(element: Element | null): void {
    const isOverHitArea = Boolean(element?.closest('[data-hit]'));
    if (isPressed || isOverHitArea === isInteractive) return;
    isInteractive = isOverHitArea;
    setInteractive(isInteractive);
  }

  return {
    pointAt,
    /** A press keeps the mouse wherever it goes. */
    press(): void {
      isPressed = true;
    },
    release(element: Element | null): void {
      isPressed = false;
      pointAt(element);
    },
  };
}
