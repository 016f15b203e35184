/*
 * Tests how the core's news reaches the page: which of an event and a first answer wins, and which
 * frames of sound cause a drawing.
 */
import { expect, it, vi } from 'vitest';
import { IDLE_STATE } from '../../main/dictation/dictation-state.ts';
import { ALLOWED, CONFIG, startBar } from './bar.fixture.ts';

const LISTENING = { phase: 'listening', trigger: 'hold', startedAt: 1, elapsedMs: 0, level: 0 } as const;

it('takes a first answer only where no event has come before it, even one that says "idle"', async () => {
  const { core, tell } = startBar({
    getState: async () => LISTENING,
    getConfig: async () => CONFIG,
    permissions: async () => ALLOWED,
  });
  // Both events are told before the first await lets an answer in. Permissions get no event, so
  // their answer is taken.
  await Promise.all([tell('onState', IDLE_STATE), tell('onConfig', { ...CONFIG, dock: 'left' })]);
  expect(core.known.get()).toMatchObject({
    state: { phase: 'idle' },
    config: { dock: 'left' },
    permissions: ALLOWED,
  });
});

it('has heard a voice from the first loud frame to the end, and draws for no other level', async () => {
  const { core, tell } = startBar();
  const heard = vi.fn();
  core.known.subscribe(() => heard(core.known.get().heard));
  // The threshold is 0.05: 0.04 stays unheard, 0.05 is heard, and the silent frame after it
  // doesn't take that back.
  for (const [frame, level] of [0, 0.04, 0.05, 0, 0.7].entries()) {
    await tell('onState', { ...LISTENING, level, elapsedMs: frame * 33 });
  }
  expect(core.latest().level).toBe(0.7);
  await tell('onState', { ...LISTENING, phase: 'finishing', level: 0.7 });
  await tell('onState', LISTENING);
  // Five frames give two changes, the start of listening and the first loud frame. Finishing and
  // the next dictation give one each, both unheard.
  expect(heard.mock.calls.flat()).toEqual([false, true, false, false]);
});
