/*
 * Checks what two overlapping ratings of one reply resolve to, for each mix of stored and failed
 * writes.
 */
import { expect, test } from 'vitest';
import { later, settle } from '../../kit/page.fixture.ts';
import { type ReplyFeedback, saveRating } from './rating-writes.ts';

const UP = { rating: 'up' } as const;
const DOWN = { rating: 'down' } as const;
const TARGET = { sessionId: 'chat', taskId: 'task' };

test.each([
  ['both are stored', true, true, undefined],
  ['the overtaken one fails', false, true, undefined],
  ['the newest fails', true, false, { backTo: UP }],
  ['both fail', false, false, { backTo: null }],
])('of two quick ratings, sent in turn, %s', async (_name, firstIsStored, secondIsStored, outcome) => {
  const answers = [later<void>(), later<void>()];
  const sent: ReplyFeedback[] = [];
  const library = {
    // `push` returns the new length, so the first call waits for answer 0 and the second for
    // answer 1.
    rateReply: async (_chat: string, _task: string, rating: ReplyFeedback) =>
      answers[sent.push(rating) - 1]?.promise,
  };
  // The second call is told that UP is shown. If both fail, it still goes back to `null`, the last
  // rating known to be stored.
  const saves = [saveRating(library, TARGET, null, UP), saveRating(library, TARGET, UP, DOWN)];
  for (const [place, isStored] of [firstIsStored, secondIsStored].entries()) {
    await settle();
    expect(sent).toEqual([UP, DOWN].slice(0, place + 1));
    if (isStored) answers[place]?.answer();
    else answers[place]?.fail(new Error('offline'));
  }
  expect(await Promise.all(saves)).toEqual([undefined, outcome]);
});
