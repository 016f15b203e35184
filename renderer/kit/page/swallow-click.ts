/**
 * To be called where a drag ends: the browser makes a click of it, which would press whatever lies there. It may never
 * come, so the next press or key ends the wait for it.
 */
export function swallowClick(): void {
  const waiting = new AbortController();
  const options = { capture: true, signal: waiting.signal };
  const swallow = (event: MouseEvent) => {
    event.stopPropagation();
    event.preventDefault();
    waiting.abort();
  };
  window.addEventListener('click', swallow, options);
  window.addEventListener('pointerdown', () => waiting.abort(), options);
  window.addEventListener('keydown', () => waiting.abort(), options);
}
