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

test('what a sent message answers stands over it, and not among its words', () => {
  const quote = { sessionId: 'room', messageId: 'm', author: 'Claude', text: 'I work with **tests**.' };
  const composed = composedView({ parts: [words('Which?')], quotes: [quote] });
  expect(sentText({ text: 'stored', composed })).toEqual({
    text: 'Which?',
    titles: {},
    replyTo: { messageId: 'm', author: 'claude', excerpt: 'I work with **tests**.' },
  });
  expect(composed?.words).toBe('> Claude:\n> I work with **tests**.\n\nWhich?');
});
