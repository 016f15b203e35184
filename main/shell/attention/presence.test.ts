import { EventEmitter } from 'node:events';
import { expect, test, vi } from 'vitest';
import { createHandClock } from '../../base/fixtures/hand-clock.fixture.ts';
import { createPresence } from './presence.ts';

test('the person is away when the computer is left, locked or asleep', () => {
  const clock = createHandClock();
  const power = new EventEmitter();
  const onChange = vi.fn();
  let system: 'active' | 'idle' | 'locked' = 'active';
  const { idle } = createPresence({ state: () => system, power, onChange, schedule: clock.schedule });

  clock.pass(5_000);
  system = 'idle';
  clock.pass(5_000);
  system = 'locked';
  clock.pass(5_000);
  system = 'active';
  clock.pass(5_000);
  power.emit('suspend');
  expect(idle()).toBe(true);
  power.emit('resume');
  expect(onChange.mock.calls).toEqual([[true], [false], [true], [false]]);
});
