/** Names of an agent's files in its replies, as buttons that show the file. */
import { fileKind } from '../../../main/conversation/files/file-kinds.ts';
import { KIND_ICON } from '../files/file-kind.ts';
import { outputNamed } from '../files/output-named.ts';
import { t } from '../translator.ts';
import { chip, inlineRule } from './inline-rule.ts';
import { button, drawnIcon, escapeHtml } from './markup.ts';

/**
 * Without outputs the rule answers nothing and the tokens stay untouched. Otherwise they are
 * replaced one for one, which keeps their order.
 */
export const fileLinks = inlineRule('file_links', ({ outputs, instance }) => {
  if (!outputs?.length) return undefined;
  return (children) =>
    children.map((token) => {
      // Only inline code is looked up: a file's name in plain words stays text.
      const output = token.type === 'code_inline' ? outputNamed(token.content, outputs) : undefined;
      if (!output) return token;
      const icon = drawnIcon(KIND_ICON[fileKind(output.path)], instance);
      const attributes = { 'data-output': output.id, title: t('agent.show-in-files') };
      // A chip holds finished markup and `button` escapes only attributes, so the name is escaped
      // here.
      return chip(button(attributes, `${icon}<code>${escapeHtml(token.content)}</code>`));
    });
});
