import { chip, inlineRule, textToken } from './inline-rule.ts';
import { tag } from './markup.ts';

const BOX = /^\[([ xX])\] ?/;

/** Boxes that show what is done. They can't be ticked here. */
export const taskBoxes = inlineRule('task_boxes', () => (children, { item }) => {
  const [first, ...rest] = children;
  const [box, tick] = (item && first?.type === 'text' && BOX.exec(first.content)) || [];
  if (!item || !first || !box) return children;
  item.attrSet('data-task', '');
  const checkbox = tag('input', { type: 'checkbox', disabled: true, checked: tick !== ' ' });
  return [chip(checkbox), textToken(first.content.slice(box.length)), ...rest];
});
