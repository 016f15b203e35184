/** A very long text is laid out part by part, as each comes into view. So many blocks are one part. */
const PART = 40;
export const TEXT_PART = '[data-kind] > div';

/**
 * Puts the markup of each block into the page, and leaves alone what is there already: words that somebody selected
 * stay selected while a reply grows, also those of the paragraph that is still being written.
 */
export function showBlocks(document: Element, shown: readonly string[], blocks: readonly string[]) {
  let same = 0;
  while (same < shown.length && shown[same] === blocks[same]) same++;
  const growing = document.children[Math.floor(same / PART)]?.children[same % PART];
  const grown = growing && elementOf(blocks[same] ?? '');
  if (growing && grown) {
    become(growing, grown);
    same++;
  }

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

function elementOf(markup: string): Element | null {
  const template = document.createElement('template');
  template.innerHTML = markup;
  return template.content.childElementCount === 1 ? template.content.firstElementChild : null;
}

/** Changes only what differs. A selection lives in text nodes, so those are kept and written on. */
function become(shown: ChildNode, wanted: ChildNode) {
  if (shown.isEqualNode(wanted)) return;
  if (shown instanceof Text && wanted instanceof Text) return writeOn(shown, wanted.data);
  if (!shown.cloneNode().isEqualNode(wanted.cloneNode())) return shown.replaceWith(wanted);

  const [before, after] = [[...shown.childNodes], [...wanted.childNodes]];
  for (const [place, node] of before.entries()) {
    const next = after[place];
    if (next) become(node, next);
    else node.remove();
  }
  for (const node of after.slice(before.length)) shown.appendChild(node);
}

function writeOn(text: Text, words: string) {
  const { data } = text;
  let same = words.startsWith(data) ? data.length : 0;
  while (same < data.length && data[same] === words[same]) same++;
  text.replaceData(same, data.length - same, words.slice(same));
}
