/** How much of an answer a preview shows: so many bytes at most, and of those so many lines as they are drawn. */

const ANSWER_LINES = 6;
const ANSWER_BYTES = 8 * 1024;

interface Band {
  top: number;
  bottom: number;
}

export function boundAnswer(text: string, bytes = ANSWER_BYTES): { shown: string; cut: boolean } {
  // It writes whole characters only, and reads no further than there is room.
  const { read } = new TextEncoder().encodeInto(text, new Uint8Array(bytes));
  return { shown: text.slice(0, read), cut: read < text.length };
}

/** How high the element may be to end with its sixth line; nothing when it has no more than that. */
export function sixthLineBottom(element: Element): number | undefined {
  const texts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
  const range = document.createRange();
  const runs: DOMRect[] = [];
  while (texts.nextNode()) {
    range.selectNodeContents(texts.currentNode);
    runs.push(...range.getClientRects());
  }
  const lines = linesOf(runs.filter(({ width, height }) => width > 0 && height > 0));
  const last = lines.length > ANSWER_LINES ? lines[ANSWER_LINES - 1] : undefined;
  return last && Math.ceil(last.bottom - element.getBoundingClientRect().top);
}

/** Runs of text in different types stand on one line without being equally high. From the top down. */
export function linesOf(runs: readonly Band[]): Band[] {
  const lines: Band[] = [];
  for (const { top, bottom } of runs) {
    const line = lines.find(
      (each) =>
        Math.min(each.bottom, bottom) - Math.max(each.top, top) >
        Math.min(each.bottom - each.top, bottom - top) / 2,
    );
    if (line) Object.assign(line, { top: Math.min(line.top, top), bottom: Math.max(line.bottom, bottom) });
    else lines.push({ top, bottom });
  }
  return lines.sort((one, other) => one.top - other.top);
}
