import { expect, test } from 'vitest';
import { composedView } from '../../../../main/conversation/message/composition.ts';
import { sentText } from './sent-text.ts';

const words = (text: string) => ({ kind: 'text', text });
const mention = (sessionId: string) => ({ kind: 'mention', sessionId, name: 'Codex' });
const composed = (...parts: unknown[]) => ({ text: 'stored', composed: composedView({ parts }) });
const todo = { id: 't', title: 'Call' };

test.each<[string, Parameters<typeof sentText>[0], string, object]>([
  ['leaves out the room itself', composed(words('Ask '), mention('room'), words(' again')), 'Ask again', {}],
  [
    'names other threads and items',
    composed(mention('other'), words(' see '), { kind: 'context', type: 'todo', ...todo }),
    '@[thread:other] see @[todo:t]',
    { other: 'Codex', t: 'Call' },
  ],
  [
    'puts what it carries after its words',
    { text: 'Do it \n', todo, sources: [{ kind: 'file', id: 'f' }] },
    'Do it @[todo:t] @[file:f]',
    { t: 'Call' },
  ],
  [
    'hides an instruction',
    { text: 'For the agent', todo: { ...todo, instruction: true } },
    '@[todo:t]',
    { t: 'Call' },
  ],
])('a sent message %s', (_name, message, text, titles) => {
  expect(sentText(message, 'room')).toEqual({ text, titles });
});
