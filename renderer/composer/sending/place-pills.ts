import type { CarriedItem } from '../draft/carried-item.ts';
import { ALL_MARKS, idOf } from '../draft/pill-marks.ts';
import { sentWords } from '../draft/sent-words.ts';

/** Holds a pill's place while the words are tidied. It is told by its offset, so a pasted one stays a character. */
const PLACE = '\uF8F0';

/**
 * The words of a draft in pieces, with what its pills stand for among them, each set off by a space. `name` says
 * that of an item's pill and `extra` of any other mark; a pill that stands for nothing reads as a space.
 */
export function placePills<Thing>(
  draft: string,
  items: readonly CarriedItem[],
  name: (item: CarriedItem) => Thing | undefined,
  extra?: (mark: string) => Thing | undefined,
): { pieces: (string | Thing)[]; placed: Set<CarriedItem> } {
  const things = new Map<number | undefined, Thing>();
  const placed = new Set<CarriedItem>();
  const held = draft.replace(ALL_MARKS, (mark, at: number) => {
    const item = items.find(({ id }) => id === idOf(mark));
    const thing = item ? name(item) : extra?.(mark);
    if (thing === undefined) return mark;
    things.set(at, thing);
    if (item) placed.add(item);
    return PLACE;
  });

  const { words, places } = sentWords(held);
  const pieces: (string | Thing)[] = [];
  let end = 0;
  for (let at = words.indexOf(PLACE); at !== -1; at = words.indexOf(PLACE, at + 1)) {
    const thing = things.get(places[at]);
    if (thing === undefined) continue;
    const text = words.slice(end, at);
    if (end > 0 || text !== '') pieces.push(spaceAfter(end > 0 ? spaceBefore(text) : text));
    pieces.push(thing);
    end = at + 1;
  }
  if (end < words.length) pieces.push(end > 0 ? spaceBefore(words.slice(end)) : words);
  return { pieces, placed };
}

const spaceBefore = (text: string) => (/^\s/.test(text) ? text : ` ${text}`);
const spaceAfter = (text: string) => (/\s/.test(text.slice(-1)) ? text : `${text} `);
