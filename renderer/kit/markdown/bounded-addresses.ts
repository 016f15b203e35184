import type { MarkdownIt as Renderer } from 'markdown-it';

/** All the addresses and titles of a text together, beyond its own length. */
const ADDRESS_ALLOWANCE = 1_000_000;

/** A definition is written once and copied into every link that names it: past all reason, links lead nowhere. */
export function boundedAddresses(md: Renderer) {
  md.core.ruler.after('inline', 'bounded_addresses', ({ src, tokens }) => {
    let left = src.length + ADDRESS_ALLOWANCE;
    for (const token of tokens.flatMap(({ children }) => children ?? [])) {
      for (const [, value] of token.attrs ?? []) left -= String(value).length;
      if (left < 0 && token.attrs) token.attrs = token.type === 'image' ? [['alt', '']] : null;
    }
  });
}
