/** A layer that closes takes its focus with it, unless the focus has already gone somewhere else. */
export function giveFocusBack(layer: Element, cameFrom: Element | null) {
  const { activeElement } = document;
  const lost = activeElement === document.body || layer.contains(activeElement);
  if (lost && cameFrom instanceof HTMLElement) cameFrom.focus({ preventScroll: true });
}
