import { expect, test } from 'vitest';
import type { FrameAnswer } from '../../../main/files/html-frame.ts';
import { later, settle } from '../../kit/page.fixture.ts';
import { createFrameRequests, type FrameState, type SeenBox } from './frame-requests.ts';

const CLEAR: SeenBox = { bounds: { x: 0, y: 0, width: 300, height: 200 } };
const COVERED: SeenBox = { ...CLEAR, covered: true };
const MOVED: SeenBox = { bounds: { x: 0, y: 9, width: 300, height: 200 }, covered: true };
const GONE: SeenBox = { bounds: null };

/** Each request is answered when its turn comes in `order`, some with a picture that bears its number. */
async function shownAfter(requests: SeenBox[], order: number[], pictured: number[]) {
  const answers = requests.map(() => later<FrameAnswer>());
  const waiting = [...answers];
  let shown: FrameState = {};
  const frame = createFrameRequests({
    source: { kind: 'file', fileId: 'page' },
    frameId: 'one',
    place: async () => waiting.shift()?.promise ?? {},
    show(state) {
      shown = state;
    },
  });
  for (const request of requests) frame.tell(request);
  for (const place of order) {
    answers[place]?.answer(pictured.includes(place) ? { snapshot: `${place}` } : {});
    await settle();
  }
  return { shown: shown.snapshot, frame, state: () => shown };
}

test.each<[string, SeenBox[], number[], number[], string | undefined]>([
  ['covered', [CLEAR, COVERED], [0, 1], [1], '1'],
  ['covered while its page still loads', [CLEAR, COVERED], [1, 0], [1], '1'],
  ['moved while the picture is taken', [CLEAR, COVERED, MOVED], [0, 1, 2], [1], '1'],
  ['clear again before the picture comes', [CLEAR, COVERED, CLEAR], [0, 2, 1], [1], undefined],
  ['covered anew before the first picture comes', [COVERED, CLEAR, COVERED], [1, 2, 0], [0, 2], '2'],
  ['out of sight', [COVERED, GONE], [0, 1], [0], undefined],
])('a box that is %s', async (_how, requests, order, pictured, expected) => {
  expect((await shownAfter(requests, order, pictured)).shown).toBe(expected);
});

test('a page that is left says nothing more', async () => {
  const { frame, state } = await shownAfter([COVERED], [0], [0]);
  frame.tell(MOVED);
  frame.close();
  await settle();
  expect(state()).toEqual({});
});
