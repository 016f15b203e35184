/*
 * Plays stretches of looking to createEngagement on a counted clock and compares what it reports,
 * in order.
 */
import { expect, test } from 'vitest';
import { createEngagement } from './engagement.ts';

/** Looks every quarter of a second; each stretch says how long the content is in sight, or isn't. */
function told(stretches: [isVisible: boolean, ms: number][]) {
  const events: unknown[] = [];
  const { look, stop } = createEngagement('s', 'transcript', ({ event, properties }) =>
    events.push('duration_ms' in properties ? [event, properties.duration_ms, properties.engaged] : event),
  );
  let now = 0;
  for (const [isVisible, ms] of stretches) {
    // A look comes before its quarter second is added, so a stretch's last 250 ms are counted by
    // the next stretch's first look, or by stop.
    for (const end = now + ms; now < end; now += 250) look(isVisible, now);
  }
  stop(now);
  return events;
}

const SEEN = ['content.impression', 'activation.transcript_viewed'];

// The first stretch lasts 4750 ms, which is told as 5000 but isn't engaged.
test('each stretch of looking is told of by itself, and a long one as soon as it is long', () => {
  expect(
    told([
      [true, 4750],
      [false, 3000],
      [true, 6000],
    ]),
  ).toEqual([
    ...SEEN,
    ['content.dwell', 5000, false],
    ...SEEN,
    'content.engaged',
    ['content.dwell', 6000, true],
  ]);
  expect(told([[false, 9000]])).toEqual([]);
});
