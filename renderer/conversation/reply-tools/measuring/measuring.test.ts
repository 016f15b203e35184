/*
 * Tests the steps by which a shown answer gets reported: cutting it into results, watching an
 * element, and telling each fact once. The last test stubs the browser's objects and counts fake
 * timers to see whether the watcher rests.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { type AnswerPiece, answerParts } from './answer-parts.ts';
import { keepLooking, watchSight } from './in-sight.ts';
import { createSightings, factsOf, type ShownResult } from './sightings.ts';

const range = (start: number, end: number, resultId: string, complete = true) => ({
  start,
  end,
  resultId,
  complete,
});

// In the case with offset 10, the range 0 to 10 ends at 0 in the piece and is dropped, 8 to 13
// becomes 0 to 3, and 13 to 99 is clipped to 3 to 6. In the overlapping case the second range
// starts at 4, where the first one ended, and not at 2.
test.each<[string, Partial<AnswerPiece>, unknown[]]>([
  ['without ranges it is one result', {}, [['abcdef', 'whole', true]]],
  ['with an empty list it is none', { ranges: [] }, [['abcdef']]],
  [
    'text around a range is none',
    { ranges: [range(2, 4, 'r', false)] },
    [['ab'], ['cd', 'r', false], ['ef']],
  ],
  [
    'ranges are moved into the piece',
    { offset: 10, ranges: [range(0, 10, 'past'), range(8, 13, 'r'), range(13, 99, 's')] },
    [
      ['abc', 'r', true],
      ['def', 's', true],
    ],
  ],
  [
    'overlapping ranges repeat no text',
    { ranges: [range(0, 4, 'r'), range(2, 6, 's')], ready: false },
    [
      ['abcd', 'r', false],
      ['ef', 's', false],
    ],
  ],
])('a piece of an answer: %s', (_name, piece, parts) => {
  const cut = answerParts({ text: 'abcdef', resultId: 'whole', resultVersion: 'whole', ...piece });
  expect(cut.map(({ text, resultId, ready }) => (resultId ? [text, resultId, ready] : [text]))).toEqual(
    parts,
  );
});

test('each phase of a result is told once, and what was not taken is offered again as it was', async () => {
  const offered: string[] = [];
  let captures = 0;
  let isTaken = false;
  const { tell } = createSightings((facts) => {
    // The number is taken at the capture, so a name tells which capture was offered and not how
    // many offers there were.
    const name = `${facts.kind === 'visible' ? facts.phase : facts.kind} ${++captures}`;
    return {
      owner: Promise.resolve({ generation: 1, owner: 'mika' }),
      async append() {
        offered.push(name);
        return isTaken;
      },
    };
  });
  const see = (more: Partial<ShownResult>) =>
    Promise.all(
      factsOf({ resultId: 'r', resultVersion: 'v', resultKind: 'answer', ...more }, 'macos').map(tell),
    );

  await see({ nonempty: false });
  // Both calls capture, as 1 and 2, but share one sighting, so only capture 1 is offered. It is
  // refused, and the next call makes capture 3 yet offers 1 again, which keeps the time of the
  // first sighting. After that `first_content` is saved and no longer captured, so `ready_result`
  // gets 4.
  await Promise.all([see({ ready: false }), see({ ready: false })]);
  isTaken = true;
  await see({ ready: false });
  await see({});
  await see({});
  await see({ feedback: true });
  expect(offered).toEqual(['first_content 1', 'first_content 1', 'ready_result 4', 'feedback_shown 5']);
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('a result is looked at only while it has something to tell', () => {
  vi.useFakeTimers();
  const nobody = Object.assign(new EventTarget(), { visibilityState: 'hidden' });
  vi.stubGlobal('window', nobody);
  vi.stubGlobal('document', nobody);
  let isOwed = true;
  const element = Object.create(null);
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      constructor(private readonly tell: (entries: object[]) => void) {}
      /**
       * Reports the overlap at once, inside `observe`. It counts only because `watchSight`
       * registers the watcher before it observes.
       */
      observe = (target: object) => this.tell([{ target, isIntersecting: true }]);
      unobserve = () => {};
      disconnect = () => {};
    },
  );
  const stop = watchSight(element, { isOwed: () => isOwed, onSeen: () => {} });
  vi.advanceTimersByTime(1000);
  expect(vi.getTimerCount()).toBe(1);
  isOwed = false;
  vi.advanceTimersByTime(1000);
  expect(vi.getTimerCount()).toBe(0);
  isOwed = true;
  // A change of `isOwed` alone wakes nothing; the resting timer needs this call.
  keepLooking();
  vi.advanceTimersByTime(1000);
  expect(vi.getTimerCount()).toBe(1);
  // Something is still owed here, so it is the removal of the last watcher that ends the timer.
  stop();
  expect(vi.getTimerCount()).toBe(0);
});
