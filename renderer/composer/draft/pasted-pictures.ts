/**
 * The bytes of pasted pictures, which have no file to find them by. Each is kept once and under its own name, since the
 * draft that it is in changes with every word.
 */
import { MAX_ATTACHMENT_BYTES } from '../../../main/files/uploads/file-limits.ts';
import type { DraftKind } from '../../kit/page/kept-drafts.ts';
import type { StripItem } from './strip-entry.ts';
import { readItems, stripKeys, subscribeStrips } from './strip-store.ts';

const NAME = 'picture';
const PREFIX = `${NAME}:`;
/** What a call takes as arguments. */
const PART = 32_768;

const texts = new WeakMap<Uint8Array, string>();

/** No other page gives the same. */
export function pictureId(): string {
  return PREFIX + crypto.randomUUID();
}

/** The product AI takes larger ones, which end with the page. */
export function outlivesPage(item: StripItem): boolean {
  return item.kind !== 'pasted' || item.bytes <= MAX_ATTACHMENT_BYTES;
}

export const pastedPictures: DraftKind = {
  name: NAME,
  // At once: its message may leave a moment later.
  subscribe: (listener) => subscribeStrips(() => listener(true)),
  *written() {
    for (const item of stripKeys().flatMap(readItems))
      if (item.kind === 'pasted' && outlivesPage(item))
        yield [item.id.slice(PREFIX.length), textOf(item.data)];
  },
  has: (place) => stripKeys().some((key) => readItems(key).some(({ id }) => id === PREFIX + place)),
  // Its draft brings it back, and forgets it.
  restore() {},
  forget() {},
};

function textOf(data: Uint8Array): string {
  const known = texts.get(data);
  if (known !== undefined) return known;
  let characters = '';
  for (let at = 0; at < data.length; at += PART)
    characters += String.fromCharCode(...data.subarray(at, at + PART));
  const text = btoa(characters);
  texts.set(data, text);
  return text;
}

/** Without those whose bytes didn't come back. */
export function withBytes(items: readonly StripItem[], kept: ReadonlyMap<string, string>): StripItem[] {
  return items.flatMap((item) => {
    if (item.kind !== 'pasted') return item;
    const text = kept.get(item.id);
    return text === undefined ? [] : { ...item, data: bytesOf(text) };
  });
}

function bytesOf(text: string): Uint8Array {
  const characters = atob(text);
  const data = new Uint8Array(characters.length);
  for (let at = 0; at < data.length; at += 1) data[at] = characters.charCodeAt(at);
  texts.set(data, text);
  return data;
}
