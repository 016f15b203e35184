/** Looks now, and again whenever the element is scrolled or gets another size. Answers how to stop. */
export function watchScroller(scroller: HTMLElement, look: () => void): () => void {
  look();
  scroller.addEventListener('scroll', look, { passive: true });
  const sizes = new ResizeObserver(look);
  sizes.observe(scroller);
  return () => {
    scroller.removeEventListener('scroll', look);
    sizes.disconnect();
  };
}
