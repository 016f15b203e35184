/** Markup for drawn text. Whatever stands in it as a text or an attribute is escaped here. */
import MarkdownIt from 'markdown-it';
import { ICONS, type PictureName } from '../icons/icons.ts';
import { withOwnIds } from '../icons/own-ids.ts';

export const { escapeHtml } = new MarkdownIt().utils;

type Attributes = Readonly<Record<string, string | number | boolean | undefined>>;

/** An element without content, or the start of one: an attribute that is false or absent is left out. */
export function tag(name: string, attributes: Attributes = {}): string {
  const written = Object.entries(attributes).flatMap(([attribute, value]) => {
    if (value === undefined || value === false) return [];
    return value === true ? [attribute] : [`${attribute}="${escapeHtml(String(value))}"`];
  });
  return `<${[name, ...written].join(' ')}>`;
}

/** `markup` is the finished content. What is around the button keeps a comma after it on its line. */
export function button(attributes: Attributes, markup: string): string {
  return `<span data-chip>${tag('button', { type: 'button', ...attributes })}${markup}</button></span>`;
}

export function drawnIcon(name: PictureName, instance: string): string {
  return `<span class="icon" aria-hidden="true">${withOwnIds(ICONS[name], instance)}</span>`;
}
