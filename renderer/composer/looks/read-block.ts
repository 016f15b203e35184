import { fromMarkdown } from 'mdast-util-from-markdown';

export interface MarkdownConstruct {
  /** A list construct is the bullet of its item; the others reach from their opening markers over their closing ones. */
  kind: 'list' | 'code' | 'bold';
  start: number;
  end: number;
  /** The length of each of its two runs of markers; 0 for a bullet. */
  marker: number;
}

export interface ReadBlock {
  constructs: readonly MarkdownConstruct[];
  /** The block ends in fenced code, which may go on: the run that opened it, and where that ends. */
  fence?: { run: string; end: number };
}

interface MarkdownNode {
  type: string;
  position?: { start: { offset?: number }; end: { offset?: number } };
  children?: readonly MarkdownNode[];
}

const OPTIONS = { extensions: [{ disable: { null: ['htmlFlow', 'htmlText', 'labelStartImage'] } }] };
const MAY_HOLD_ANY = /[*`]|[-+][ \t]|~~~/;
const PLAIN: ReadBlock = { constructs: [] };

/** The parser's time grows with the square of these signs: a pasted line of thousands would hold the window for minutes. */
const SIGNS = /[*_`[\]>+-]|\d[.)]/g;
const MOST_SIGNS = 400;

const MOST_KNOWN = 2000;
const known = new Map<string, ReadBlock>();

export function readBlock(whole: string): ReadBlock {
  if (!MAY_HOLD_ANY.test(whole)) return PLAIN;
  const text = readablePart(whole);
  const block = known.get(text) ?? parse(text);
  if (known.size >= MOST_KNOWN) known.clear();
  known.set(text, block);
  return block;
}

/** What comes after it is drawn plain. */
function readablePart(text: string): string {
  if (text.length <= MOST_SIGNS) return text;
  return text.slice(0, [...text.matchAll(SIGNS)][MOST_SIGNS]?.index);
}

function parse(text: string): ReadBlock {
  const { children } = fromMarkdown(text, OPTIONS);
  const nodes: MarkdownNode[] = [...children];
  for (const node of nodes) for (const child of node.children ?? []) nodes.push(child);
  const constructs = nodes.flatMap((node) => constructOf(node, text) ?? []).sort((a, b) => a.start - b.start);

  const last = children.at(-1);
  const at = last?.position?.start.offset ?? 0;
  const run = last?.type === 'code' ? /^(?:`{3,}|~{3,})/.exec(text.slice(at))?.[0] : undefined;
  return run ? { constructs, fence: { run, end: at + run.length } } : { constructs };
}

function constructOf({ type, position }: MarkdownNode, text: string): MarkdownConstruct | undefined {
  const start = position?.start.offset ?? 0;
  const end = position?.end.offset ?? 0;
  if (type === 'listItem' && /^[-*+][ \t]/.test(text.slice(start, start + 2))) {
    return { kind: 'list', start, end: start + 1, marker: 0 };
  }
  if (type === 'inlineCode')
    return { kind: 'code', start, end, marker: text.slice(start, end).search(/[^`]/) };
  return type === 'strong' && text[start] === '*' ? { kind: 'bold', start, end, marker: 2 } : undefined;
}
