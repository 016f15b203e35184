/*
 * Asks `chipOf` about each link's address and rewrites what stands between the link's opening and
 * closing tokens. A logo alone goes before the words, while a label or state turns the content
 * into a pill.
 */
import { changeLinks, chip, inlineRule, textToken } from './inline-rule.ts';
import { escapeHtml, tag } from './markup.ts';

/** Links with the mark of their application, and pull requests with their state. */
export const linkChips = inlineRule('link_chips', ({ chipOf }) => {
  if (!chipOf) return undefined;
  return (children) =>
    changeLinks(children, ({ open, address, content }) => {
      const found = chipOf(address);
      if (!found) return content;
      const { logo, label, state, title } = found;
      const mark = logo ? `<span aria-hidden="true">${tag('img', { src: logo, alt: '' })}</span>` : '';
      if (!label && !state) {
        open.attrSet('data-app', '');
        return [chip(mark), ...content];
      }
      open.attrSet('data-chip', '');
      if (title) open.attrSet('title', title);
      const [only, ...more] = content;
      // The label replaces only a link's own address: words that the writer chose stay.
      const isBare = more.length === 0 && only?.type === 'text' && only.content === address;
      const words = label && isBare ? [textToken(label)] : content;
      const end = state ? ` <small>${escapeHtml(state)}</small>` : '';
      // The first chip opens the span that the last one closes.
      return [chip(`<span data-pill>${mark}`), ...words, chip(`${end}</span>`)];
    });
});
