import type { Token } from 'markdown-it';
import { chip, inlineRule, textToken } from './inline-rule.ts';
import { tag } from './markup.ts';

const BOX = /^\[([ xX])\] ?/;

/** Boxes that show what is done. They can't be ticked here. */
export const taskBoxes = taskRule((isDone, item) => {
  item.attrSet('data-task', '');
  return chip(tag('input', { type: 'checkbox', disabled: true, checked: isDone }));
});

/** For text that is read elsewhere. */
export const taskMarks = taskRule((isDone) => textToken(isDone ? '☑ ' : '☐ '));

function taskRule(draw: (isDone: boolean, item: Token) => Token) {
  return inlineRule('tasks', () => (children, { item }) => {
    const [first, ...rest] = children;
    const [box, tick] = (first?.type === 'text' && BOX.exec(first.content)) || [];
    if (!item || !first || !box) return children;
    return [draw(tick !== ' ', item), textToken(first.content.slice(box.length)), ...rest];
  });
}
