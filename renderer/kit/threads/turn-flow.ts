/**
 * How a reply is laid out: its text in paragraphs, and between them what the agent did, each step where it happened.
 * A step that began in the middle of a paragraph or of a code block stands after it.
 */

export interface FlowItem {
  id: string;
  /** The step that this one ran inside. */
  parentId?: string;
  /** How much of the reply's text there was when it happened. */
  replyAt?: number;
}

export type FlowPart<Item> = { kind: 'text'; text: string } | { kind: 'items'; items: Item[] };

const FENCE = /^\s{0,3}(?:```|~~~)/;

/** Where a text may be cut: at its ends, and at the blank lines outside of code blocks. */
export function cutPoints(text: string): number[] {
  const points = [0];
  let start = 0;
  let inFence = false;
  for (const line of text.split('\n')) {
    if (FENCE.test(line)) inFence = !inFence;
    else if (!inFence && start > 0 && line.trim() === '') points.push(start);
    start += line.length + 1;
  }
  return [...points, text.length];
}

export function flowCut(text: string, place: number): number {
  return cutAfter(cutPoints(text), place);
}

function cutAfter(points: readonly number[], place: number): number {
  return points.find((point) => point >= place) ?? points.at(-1) ?? 0;
}

export function turnFlow<Item extends FlowItem>(text: string, items: readonly Item[]): FlowPart<Item>[] {
  const points = cutPoints(text);
  const placeOf = placesIn(items);
  const placed = items
    .map((item) => ({ item, cut: cutAfter(points, placeOf(item)) }))
    .sort((one, other) => one.cut - other.cut);

  const parts: FlowPart<Item>[] = [];
  let written = 0;
  const writeTo = (end: number) => {
    const paragraphs = text
      .slice(written, end)
      .replace(/^\s*\n/, '')
      .trimEnd();
    if (paragraphs) parts.push({ kind: 'text', text: paragraphs });
    written = end;
  };

  for (const { item, cut } of placed) {
    writeTo(cut);
    const last = parts.at(-1);
    if (last?.kind === 'items') last.items.push(item);
    else parts.push({ kind: 'items', items: [item] });
  }
  writeTo(text.length);
  return parts;
}

const DEEPEST = 32;

/** A step inside another stands where the outermost one began. */
function placesIn(items: readonly FlowItem[]): (item: FlowItem) => number {
  const byId = new Map(items.map((item) => [item.id, item]));
  return (item) => {
    let outermost = item;
    for (let depth = 0; depth < DEEPEST; depth++) {
      const parent = outermost.parentId === undefined ? undefined : byId.get(outermost.parentId);
      if (!parent || parent === outermost) break;
      outermost = parent;
    }
    return outermost.replyAt ?? 0;
  };
}
