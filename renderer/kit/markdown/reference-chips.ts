/** Library items that a text mentions, as buttons with their names. Mentions of agent threads don't show at all. */
import type { MarkdownIt, StateInline } from 'markdown-it';
import type { ItemReference } from '../../../main/conversation/message/item-reference.ts';
import { splitReferences } from '../../../main/conversation/message/reference-tokens.ts';
import { CAPTIONS } from '../references/captions.ts';
import { t } from '../translator.ts';
import { chip } from './inline-rule.ts';
import { button, drawnIcon, escapeHtml } from './markup.ts';
import { type Surroundings, surroundingsOf } from './surroundings.ts';

/**
 * Ids are short. The bound keeps a long line of brackets that never close from being read to its end at each one.
 * Emphasis would take the ids apart, so the tokens are found before it.
 */
const AT_TOKEN = /@\[(?:session|file|todo):[^\]\r\n]{1,1000}\]/y;
/** While a reply arrives, a token may still be open at its end. */
const THREAD_TOKEN = /@\[thread:[^\]\r\n]{0,1000}(?:\]|$)/y;

export function referenceChips(md: MarkdownIt) {
  md.inline.ruler.before('text', 'reference', readToken);
  md.core.ruler.after('inline', 'reference_in_code', ({ env, tokens }) => {
    const given = surroundingsOf(env);
    for (const token of tokens) {
      token.children &&= token.children.map((child) => {
        const reference = child.type === 'code_inline' ? wholeReference(child.content) : undefined;
        return reference ? chip(drawnReference(reference, given)) : child;
      });
    }
  });
}

function readToken(state: StateInline, silent: boolean): boolean {
  if (state.src[state.pos] !== '@') return false;
  const thread = textAt(THREAD_TOKEN, state);
  const token = thread ?? textAt(AT_TOKEN, state);
  if (token === undefined) return false;
  const reference = thread === undefined ? wholeReference(token) : undefined;
  if (!silent && reference)
    state.push('chip', '', 0).content = drawnReference(reference, surroundingsOf(state.env));
  state.pos += token.length;
  return true;
}

function textAt(pattern: RegExp, { src, pos }: StateInline): string | undefined {
  pattern.lastIndex = pos;
  return pattern.exec(src)?.[0];
}

function wholeReference(text: string): ItemReference | undefined {
  const [reference, ...more] = splitReferences(text);
  return typeof reference === 'object' && more.length === 0 ? reference : undefined;
}

function drawnReference(reference: ItemReference, { instance, nameOf, isGone }: Surroundings): string {
  const { kind, id } = reference;
  const name = nameOf(reference);
  const isDeleted = isGone(reference);
  const deleted = isDeleted ? ` <small>${escapeHtml(t('source.deleted'))}</small>` : '';
  return button(
    { 'data-reference': kind, 'data-id': id, title: name, disabled: isDeleted, 'data-deleted': isDeleted },
    `${drawnIcon(CAPTIONS[kind].icon, instance)}${escapeHtml(name)}${deleted}`,
  );
}
