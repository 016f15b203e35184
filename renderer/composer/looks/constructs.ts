/**
 * Finds the little Markdown that is drawn while it is typed: bullets, code spans and bold words.
 *
 * A CommonMark parser takes some 20 ms for a long draft, too long for every key. So it is shown only an outline of
 * the words, block by block, and only the blocks that it hasn't seen.
 */
import { COMPOSITION_LIMITS } from '../../../main/conversation/contract/limits.ts';
import { sentWords } from '../draft/sent-words.ts';
import { type MarkdownConstruct, type ReadBlock, readBlock } from './read-block.ts';

/** In UTF-16 units, longer than any message: such a paste is drawn plain. */
const LONGEST = COMPOSITION_LIMITS.textChars * 2;

/** Words without a sign that Markdown reads. To the parser, a few letters in their place are all the same. */
const PROSE = /\p{L}[\p{L}\p{N} ,.;?、。，]{2,}\p{L}/gu;

/** Before a line that begins a block whatever stands above it, unless that is an open fence. */
const BLOCK_END = /\n[ \t]*\n(?=\S)|\n(?=[-*+] \S)/g;

let last: { draft: string; constructs: readonly MarkdownConstruct[] } = { draft: '', constructs: [] };

/** Those of the last draft, by their words: a key changes only one. */
let lastBlocks = new Map<string, ReadBlock>();

/** Sorted by their starts, at offsets of the draft. */
export function constructsOf(draft: string): readonly MarkdownConstruct[] {
  if (draft !== last.draft) last = { draft, constructs: draft.length > LONGEST ? [] : find(draft) };
  return last.constructs;
}

function find(draft: string): MarkdownConstruct[] {
  const { words, places } = sentWords(draft);
  const inDraft = (at: number) => places[at] ?? 0;
  const blocks = new Map<string, ReadBlock>();
  const constructs: MarkdownConstruct[] = [];
  for (let from = 0; from < words.length; ) {
    const to = endOfMatch(BLOCK_END, words, from);
    const text = words.slice(from, to);
    const block = lastBlocks.get(text) ?? readByOutline(text);
    blocks.set(text, block);
    for (const { kind, start, end, marker } of block.constructs) {
      constructs.push({ kind, start: inDraft(from + start), end: inDraft(from + end - 1) + 1, marker });
    }
    from = block.fence ? Math.max(to, fenceEnd(words, from + block.fence.end, block.fence.run)) : to;
  }
  lastBlocks = blocks;
  return constructs;
}

function readByOutline(words: string): ReadBlock {
  const { outline, inWords } = outlineOf(words);
  const { constructs, fence } = readBlock(outline);
  const endInWords = (end: number) => inWords(end - 1) + 1;
  return {
    constructs: constructs.map((each) => ({
      ...each,
      start: inWords(each.start),
      end: endInWords(each.end),
    })),
    fence: fence && { ...fence, end: endInWords(fence.end) },
  };
}

function outlineOf(words: string): { outline: string; inWords: (at: number) => number } {
  /** The places from which on the outline is so much shorter than the words. */
  const cuts = [{ at: 0, shorter: 0 }];
  let shorter = 0;
  const outline = words.replace(PROSE, (prose: string, at: number) => {
    shorter += prose.length - 3;
    cuts.push({ at: at + prose.length - shorter, shorter });
    // A space decides whether brackets make a link.
    return prose.includes(' ') ? 'a a' : 'aaa';
  });

  // Offsets are asked for nearly in order, so the search goes on from the last one.
  let cut = 0;
  const inWords = (at: number) => {
    while ((cuts[cut + 1]?.at ?? Number.POSITIVE_INFINITY) <= at) cut += 1;
    while ((cuts[cut]?.at ?? 0) > at) cut -= 1;
    return at + (cuts[cut]?.shorter ?? 0);
  };
  return { outline, inWords };
}

function fenceEnd(text: string, from: number, run: string): number {
  return endOfMatch(new RegExp(`\\n {0,3}${run}+[ \\t]*(?:\\n|$)`, 'g'), text, from);
}

function endOfMatch(pattern: RegExp, text: string, from: number): number {
  pattern.lastIndex = from;
  return pattern.test(text) ? pattern.lastIndex : text.length;
}
