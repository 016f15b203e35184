/** How the application's own things get into parsed text: each rule changes the inline tokens of every block. */
import MarkdownIt, { type MarkdownIt as Renderer, type Token } from 'markdown-it';
import { type Surroundings, surroundingsOf } from './surroundings.ts';

interface Place {
  /** What the text is the content of: a paragraph, a heading, a cell. */
  block?: Token;
  /** The list item that the paragraph opens. */
  item?: Token;
}

type Change = (children: Token[], place: Place) => Token[];

/** `prepare` answers nothing where the surroundings give the rule nothing to do. */
export function inlineRule(name: string, prepare: (given: Surroundings) => Change | undefined) {
  return (md: Renderer) => {
    md.core.ruler.push(name, ({ env, tokens }) => {
      const change = prepare(surroundingsOf(env));
      if (!change) return;
      tokens.forEach((token, at) => {
        if (token.type === 'inline' && token.children)
          token.children = change(token.children, placeOf(tokens, at));
      });
    });
  };
}

function placeOf(tokens: readonly Token[], at: number): Place {
  const [outer, block] = [tokens[at - 2], tokens[at - 1]];
  const opensItem = block?.type === 'paragraph_open' && outer?.type === 'list_item_open';
  return { block, item: opensItem ? outer : undefined };
}

/** A piece of finished markup among the tokens. Whoever makes it has escaped what came from outside. */
export function chip(markup: string): Token {
  return withContent('chip', markup);
}

export function textToken(text: string): Token {
  return withContent('text', text);
}

function withContent(type: string, content: string): Token {
  const token = new MarkdownIt.Token(type, '', 0);
  token.content = content;
  return token;
}

/** Gives the content of links to `change`, which may answer another. */
export function changeLinks(
  children: readonly Token[],
  change: (link: { open: Token; address: string; content: Token[] }) => Token[],
): Token[] {
  const result: Token[] = [];
  let link: { open: Token; content: Token[] } | undefined;
  /** An address in angle brackets is a link also inside another. */
  let depth = 0;
  for (const token of children) {
    if (token.type === 'link_open' && ++depth === 1) {
      link = { open: token, content: [] };
    } else if (link && token.type === 'link_close' && --depth === 0) {
      const address = String(link.open.attrGet('href') ?? '');
      result.push(link.open, ...change({ ...link, address }), token);
      link = undefined;
    } else {
      (link?.content ?? result).push(token);
    }
  }
  return result;
}
