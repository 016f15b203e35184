import { expect, test } from 'vitest';
import { productObservation } from './page-events.ts';

const dismissed = {
  type: 'todo',
  operation_id: 'o1',
  origin: 'manual',
  overdue: false,
  had_due: true,
  was_running: false,
  batch_size: 1,
};
const dwell = {
  session_id: 's1',
  surface: 'summary',
  duration_ms: 4000,
  active_duration_ms: 4000,
  duration_bucket: '3_10s',
  engaged: true,
  scrolled: false,
};
const played = {
  session_id: 's1',
  playback_session_id: 'p1',
  listened_duration_ms: 1,
  completion_ratio: 1,
  completion_rule_version: 'union90_v1',
};

test.each<[string, object, object, boolean]>([
  ['inbox.list_viewed', { surface: 'desktop' }, { sort: 'due', grouped: false }, true],
  ['inbox.list_viewed', { surface: 'desktop' }, { sort: 'name' }, false],
  ['inbox.item_dismissed', dismissed, {}, true],
  ['inbox.item_dismissed', dismissed, { batch_size: 0 }, false],
  ['inbox.item_dismissed', dismissed, { batch_size: 1.5 }, false],
  ['inbox.item_dismissed', dismissed, { batch_size: '2' }, false],
  ['content.dwell', dwell, {}, true],
  ['content.dwell', dwell, { scrolled: true }, false],
  ['content.dwell', dwell, { duration_ms: 4001 }, false],
  ['content.dwell', dwell, { duration_ms: 3_600_001, active_duration_ms: 3_600_001 }, false],
  ['recording.playback_completed', played, { completion_ratio: 0.9 }, true],
  ['recording.playback_completed', played, { completion_ratio: 0.89 }, false],
  ['recording.playback_completed', played, { listened_duration_ms: 0 }, false],
  ['activation.transcript_viewed', { session_id: 's'.repeat(128) }, {}, true],
  ['activation.transcript_viewed', { session_id: 's'.repeat(129) }, {}, false],
  ['activation.transcript_viewed', { session_id: 'a.b' }, {}, false],
  ['app.active_usage', {}, {}, false],
])('of %s with %o, %o is taken: %s', (event, properties, change, isTaken) => {
  const given = { ...properties, ...change };
  const observation = productObservation({ event, properties: { ...given, title: 'private' } });
  expect(observation).toEqual(isTaken ? { event, properties: given } : undefined);
});
