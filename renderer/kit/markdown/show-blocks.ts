/**
 * Puts the markup of each block into the page, and leaves alone what is there already: words that somebody selected
 * stay selected while a reply grows below them.
 */
export function showBlocks(element: Element, shown: readonly string[], blocks: readonly string[]) {
  let same = 0;
  while (same < shown.length && shown[same] === blocks[same]) same++;
  while (element.children.length > same) element.lastElementChild?.remove();
  element.insertAdjacentHTML('beforeend', blocks.slice(same).join(''));
}
