/** A very long text is laid out part by part, as each comes into view. So many blocks are one part. */
const PART = 40;

/**
 * Puts the markup of each block into the page, and leaves alone what is there already: words that somebody selected
 * stay selected while a reply grows below them.
 */
export function showBlocks(document: Element, shown: readonly string[], blocks: readonly string[]) {
  let same = 0;
  while (same < shown.length && shown[same] === blocks[same]) same++;
  const whole = Math.floor(same / PART);
  while (document.children.length > whole + 1) document.lastElementChild?.remove();
  const open = document.children[whole];
  while (open && open.children.length > same % PART) open.lastElementChild?.remove();

  for (let start = same; start < blocks.length; ) {
    const part = Math.floor(start / PART);
    const end = (part + 1) * PART;
    const place =
      document.children[part] ?? document.appendChild(document.ownerDocument.createElement('div'));
    place.insertAdjacentHTML('beforeend', blocks.slice(start, end).join(''));
    start = end;
  }
}
