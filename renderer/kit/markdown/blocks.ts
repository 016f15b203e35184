/**
 * A reply arrives in thousands of small pieces. What is added can change the block that it is added to, but none that
 * was closed before: those are drawn once.
 */
import type { MarkdownIt, Token } from 'markdown-it';
import type { LinkDefinitions } from '../notes/code-lines.ts';
import { envWith, type Surroundings } from './surroundings.ts';

export interface Drawing {
  renderer: MarkdownIt;
  given: Surroundings;
  definitions?: LinkDefinitions;
}

interface Block {
  /** The number of its first line. */
  line: number;
  markup: string;
}

interface Settled {
  drawing: Drawing;
  text: string;
  blocks: readonly string[];
}

/** Answers the markup of each block: one element for every heading, paragraph, list and so on. */
export function createBlocks(): (source: string, drawing: Drawing) => readonly string[] {
  let settled: Settled | undefined;

  return (source, drawing) => {
    const text = source.replace(/\r\n?/g, '\n');
    const start =
      settled?.drawing === drawing && text.startsWith(settled.text)
        ? settled
        : { drawing, text: '', blocks: [] };
    const added = text.slice(start.text.length);
    const { blocks, defines } = draw(added, drawing);
    if (defines) {
      // A definition gives its address to links anywhere in the text.
      settled = undefined;
      return (start.text ? draw(text, drawing).blocks : blocks).map(({ markup }) => markup);
    }
    const all = [...start.blocks, ...blocks.map(({ markup }) => markup)];
    const open = openFrom(added, blocks);
    if (open) {
      const closed = start.blocks.length + open.index;
      settled = {
        drawing,
        text: text.slice(0, start.text.length + open.offset),
        blocks: all.slice(0, closed),
      };
    }
    return all;
  };
}

function draw(text: string, { renderer, given, definitions = {} }: Drawing) {
  const env = envWith(given, definitions);
  const tokens = renderer.parse(text, env);
  const blocks: Block[] = [];
  let first = 0;
  tokens.forEach(({ level, nesting }, at) => {
    if (level > 0 || nesting > 0) return;
    const block: Token[] = tokens.slice(first, at + 1);
    const markup = renderer.renderer.render(block, renderer.options, env).trimEnd();
    blocks.push({ line: block[0]?.map?.[0] ?? 0, markup });
    first = at + 1;
  });
  const defines = Object.keys(env.references ?? {}).length > Object.keys(definitions).length;
  return { blocks, defines };
}

/**
 * The last block that begins for good: below a blank line, since it could still turn out to continue the block above
 * it, and with its first line complete, since "2" may become the next item of a list.
 */
function openFrom(text: string, blocks: readonly Block[]): { index: number; offset: number } | undefined {
  const lines = text.split('\n');
  const index = blocks.findLastIndex(
    ({ line }) => line > 0 && line < lines.length - 1 && lines[line - 1]?.trim() === '',
  );
  const line = blocks[index]?.line;
  if (line === undefined) return undefined;
  return { index, offset: lines.slice(0, line).join('\n').length + 1 };
}
