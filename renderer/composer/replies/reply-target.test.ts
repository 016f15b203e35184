import { expect, it } from 'vitest';
import { longQuote, replyTargetOf, routeOfReply, shownExcerpt } from './reply-target.ts';

it.each([
  ['noriva', undefined, 'noriva'],
  ['codex', 'noriva', 'agent'],
  ['user', 'noriva', 'noriva'],
  ['user', undefined, 'reply_not_found'],
  ['acp:own', undefined, 'reply_not_found'],
  ['tovra', undefined, 'reply_not_found'],
])('routes a reply to %s (target %s)', (author, target, route) => {
  expect(routeOfReply({ messageId: 'm', author, target })).toBe(route);
});

it('quotes no more than a message can carry, and halves no character', () => {
  const { excerpt, text } = replyTargetOf({
    messageId: 'm',
    author: 'user',
    text: ` a\n\n${'🌊'.repeat(5000)}`,
  });
  expect(excerpt).toBe(`a ${'🌊'.repeat(118)}`);
  expect([...text]).toHaveLength(4000);
});

it("shows the user's marks as typed, and nobody else's", () => {
  expect([shownExcerpt('user', '**a**'), shownExcerpt('claude', '**a**')]).toEqual(['**a**', 'a']);
});

it('folds beyond six lines or 420 characters', () => {
  const texts = ['\n'.repeat(5).padEnd(420), '\n'.repeat(6), 'a'.repeat(421)];
  expect(texts.map(longQuote)).toEqual([false, true, true]);
});
