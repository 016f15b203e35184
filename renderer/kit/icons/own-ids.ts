/**
 * An id inside a picture counts for the whole page: two drawings of one picture would share a mask or a gradient,
 * and lose it together. So each drawing gets ids of its own.
 */
export function withOwnIds(markup: string, instance: string): string {
  const suffix = instance.replace(/[^\w-]/g, '');
  let own = markup;
  for (const [attribute, id] of markup.matchAll(/ id="([^"]*)"/g)) {
    own = own
      .replaceAll(attribute, ` id="${id}-${suffix}"`)
      .replaceAll(`url(#${id})`, `url(#${id}-${suffix})`);
  }
  return own;
}
