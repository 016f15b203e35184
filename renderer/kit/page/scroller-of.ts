/** The pane in which an element scrolls. */
export function scrollerOf({ parentElement: parent }: Element): HTMLElement | undefined {
  if (!parent) return undefined;
  return /auto|scroll/.test(getComputedStyle(parent).overflowY) ? parent : scrollerOf(parent);
}
