import { expect, test } from 'vitest';
import { createMeetingCapture } from './meeting-capture.ts';

const AT_FIRST = {
  signedIn: true,
  allowed: true,
  dictation: false,
  paused: false,
  active: false,
  finishing: false,
};

/** Each step changes the world, and is answered with what holds then and who was told. */
function gate() {
  const world = { ...AT_FIRST };
  let told: string[] = [];
  const tell = (what: string) => {
    told.push(what);
    // Those who are told make it look again.
    capture.reconcile();
  };
  const capture = createMeetingCapture({
    signedIn: () => world.signedIn,
    allowed: () => world.allowed,
    dictation: () => world.dictation,
    paused: () => world.paused,
    core: () => ({
      getStatus: () => ({ meeting: { active: world.active ? {} : null, finishing: world.finishing } }),
      setMeetingCapture: (running) => tell(running ? 'start' : 'stop'),
    }),
    onChange: () => tell('changed'),
  });
  return (change: Partial<typeof world>) => {
    Object.assign(world, change);
    told = [];
    capture.reconcile();
    return [capture.isOn() && 'on', capture.meetingsAllowed() && 'meetings', ...told]
      .filter(Boolean)
      .join(' ');
  };
}

test('a pause waits for the meeting and its upload, and leaves the helper to dictation', () => {
  const step = gate();
  expect(step({})).toBe('on meetings start changed');
  expect(step({ active: true, paused: true })).toBe('on meetings');
  expect(step({ active: false, finishing: true })).toBe('on meetings');
  expect(step({ finishing: false })).toBe('on stop changed');
  expect(step({ dictation: true, finishing: true })).toBe('on start');
});

test('a sign-out waits for nothing, and without a helper nothing is on', () => {
  const step = gate();
  step({ active: true, dictation: true });
  expect(step({ signedIn: false })).toBe('stop changed');
  expect(gate()({ allowed: false })).toBe('');
});
