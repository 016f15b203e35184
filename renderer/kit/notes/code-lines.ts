/** What only a parser can tell of a Markdown text that is read line by line. */
import MarkdownIt, { type Env } from 'markdown-it';

/** Blocks are enough here, and take a small part of the time. */
const blocks = new MarkdownIt();
blocks.core.ruler.enableOnly(['normalize', 'block']);

export type LinkDefinitions = NonNullable<Env['references']>;

interface Parsed {
  content: string;
  codeLines: ReadonlySet<number>;
  references: LinkDefinitions;
}

/** Whoever draws a text asks several times about it. */
let last: Parsed | undefined;

function parse(content: string): Parsed {
  if (last?.content === content) return last;
  const codeLines = new Set<number>();
  const env: Env = {};
  for (const { type, map } of blocks.parse(content, env)) {
    if (!map || (type !== 'fence' && type !== 'code_block')) continue;
    for (let line = map[0]; line < map[1]; line++) codeLines.add(line);
  }
  last = { content, codeLines, references: env.references ?? {} };
  return last;
}

/** The numbers of the lines that are code, from 0. */
export function codeLinesOf(content: string): ReadonlySet<number> {
  return parse(content).codeLines;
}

/** The addresses of links that name theirs elsewhere in the text, by label. */
export function referencesOf(content: string): LinkDefinitions {
  return content.includes(']:') ? parse(content).references : {};
}
