/** Gives every character of a text its look, and cuts the text into runs of one look. No character is left out. */
import { constructsOf } from './constructs.ts';
import type { MarkdownConstruct } from './read-block.ts';

export type Look = 'text' | 'apart' | 'list' | 'marker' | 'bold' | 'code' | 'bold code';

export interface LookRun {
  at: number;
  text: string;
  look: Look;
  /** A run of markers that is not drawn. */
  hidden: boolean;
}

/** Whether a construct's markers are drawn. */
export type ShownTest = (construct: MarkdownConstruct) => boolean;

/** The look at each offset, and of each run of markers, by its first offset, whether it is drawn. */
export function looksOf(text: string, constructs: readonly MarkdownConstruct[], isShown: ShownTest) {
  const looks = new Array<Look>(text.length).fill('text');
  const markers = new Map<number, boolean>();
  // What lies inside another comes after it, and so is laid over it.
  for (const construct of constructs) {
    const { kind, start, end, marker } = construct;
    if (kind === 'list') {
      looks[start] = 'list';
      continue;
    }
    const look = kind === 'code' && looks[start] === 'bold' ? 'bold code' : kind;
    looks.fill('marker', start, end).fill(look, start + marker, end - marker);
    markers.set(start, isShown(construct)).set(end - marker, isShown(construct));
  }
  return { looks, markers };
}

/** Where runs begin depends on the text alone, so showing or hiding markers keeps the run that holds the caret. */
export function runsOf(
  text: string,
  isShown: ShownTest,
  /** Finds the characters that are each a run of their own. */
  apart?: RegExp,
): LookRun[] {
  const { looks, markers } = looksOf(text, constructsOf(text), isShown);
  if (apart) for (const { index } of text.matchAll(apart)) looks[index] = 'apart';
  const runs: LookRun[] = [];
  for (let at = 0, end = 1; at < text.length; at = end, end += 1) {
    const look = looks[at] ?? 'text';
    while (look !== 'apart' && looks[end] === look && !(look === 'marker' && markers.has(end))) end += 1;
    runs.push({ at, text: text.slice(at, end), look, hidden: look === 'marker' && !markers.get(at) });
  }
  return runs;
}
