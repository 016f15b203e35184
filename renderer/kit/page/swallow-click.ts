/** To be called where a drag ends: the browser makes a click of it, which would press whatever lies there. */
export function swallowClick(): void {
  const swallow = (click: Event) => click.stopPropagation();
  addEventListener('click', swallow, true);
  setTimeout(() => removeEventListener('click', swallow, true));
}
