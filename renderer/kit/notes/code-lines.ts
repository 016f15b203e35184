/** What only a parser can tell of a Markdown text that is read line by line. */
import MarkdownIt, { type Env } from 'markdown-it';

/** Blocks are enough here, and take a small part of the time. */
const blocks = new MarkdownIt();
blocks.core.ruler.enableOnly(['normalize', 'block']);

/** The numbers of the lines that are code, from 0. */
export function codeLinesOf(content: string): Set<number> {
  const lines = new Set<number>();
  for (const { type, map } of blocks.parse(content, {})) {
    if (!map || (type !== 'fence' && type !== 'code_block')) continue;
    for (let line = map[0]; line < map[1]; line++) lines.add(line);
  }
  return lines;
}

export type LinkDefinitions = NonNullable<Env['references']>;

/** The addresses of links that name theirs elsewhere in the text, by label. */
export function referencesOf(content: string): LinkDefinitions {
  const env: Env = {};
  blocks.parse(content, env);
  return env.references ?? {};
}
