import { expect, test } from 'vitest';
import type { RelayTrouble } from '../../../standins/services/speech/dictation-relay.ts';
import { type Dictating, startDictating, until } from '../fixtures/dictating.fixture.ts';
import { COMMIT_TIMEOUT_MS } from './dictation-relay.ts';
import { type RelayStart, resultOf } from './relay-messages.ts';

function relayOf({ relays }: Dictating, start?: Partial<RelayStart>) {
  const outcomes: string[] = [];
  const relay = relays(
    { dictationId: 'd', cleanup: 'light', ...start },
    {
      onResult: () => outcomes.push('result'),
      onFailed: (kind, reason) => outcomes.push(`${kind}: ${reason}`),
    },
  );
  return { relay, outcomes, outcome: () => until(() => outcomes.length).then(() => outcomes.join()) };
}

test.each<[RelayTrouble, string]>([
  [{ at: 'commit', does: 'cut' }, 'offline: 1006'],
  [{ at: 'commit', does: { close: 1011, reason: 'overloaded' } }, 'failed: 1011 overloaded'],
  [{ at: 'commit', does: { says: { type: 'result', text: 'no raw' } } }, 'failed: bad result'],
])('%j ends as "%s"', async (trouble, expected) => {
  const at = await startDictating();
  at.services.dictationRelay.trouble(trouble);
  const { relay, outcome } = relayOf(at);
  relay.commit();
  relay.open();
  expect(await outcome()).toBe(expected);
});

test('a commit that waited for the transcriber gets its whole time from when it goes out', async () => {
  const at = await startDictating();
  at.services.dictationRelay.trouble({ at: 'commit', does: 'silence' });
  const { relay, outcomes } = relayOf(at);
  relay.open();
  relay.commit();
  at.clock.pass(COMMIT_TIMEOUT_MS - 1);
  await at.untilLogged('relay ready');
  at.clock.pass(COMMIT_TIMEOUT_MS - 1);
  expect(outcomes).toEqual([]);
  at.clock.pass(1);
  expect(outcomes).toEqual(['failed: no result in time']);
});

test('a cancel is passed on and leads to no outcome', async () => {
  const at = await startDictating();
  const { relay, outcomes } = relayOf(at);
  relay.open();
  await at.untilLogged('relay ready');
  relay.cancel();
  relay.commit();
  await until(() => at.services.dictationRelay.sessions[0]?.state === 'cancelled');
  at.clock.pass(COMMIT_TIMEOUT_MS);
  expect(outcomes).toEqual([]);
});

test('holds audio up to its limit, and not a byte more', async () => {
  const { relay, outcomes } = relayOf(await startDictating(), { maxPendingBytes: 10 });
  relay.send(new Uint8Array(10));
  expect(outcomes).toEqual([]);
  relay.send(new Uint8Array(1));
  relay.send(new Uint8Array(1));
  expect(outcomes).toEqual(['failed: audio_overflow']);
});

test.each<[string, (at: Dictating) => unknown]>([
  ['failed: bad result', () => undefined],
  ['failed: http 413', (at) => at.services.disturb('POST /agents/dictation', { status: 413 })],
  ['offline: no result', (at) => at.services.unplug()],
  ['failed: signed out', (at) => Object.assign(at.signIn, { owner: undefined })],
])('a replay of nothing can end as "%s"', async (expected, trouble) => {
  const at = await startDictating();
  trouble(at);
  const { relay, outcome } = relayOf(at);
  relay.replay(new Uint8Array());
  relay.open();
  expect([await outcome(), at.services.dictationRelay.sessions]).toEqual([expected, []]);
});

test('a result keeps only what it can rely on', () => {
  const answer = {
    raw: 'a',
    text: '',
    incomplete: 1,
    cleanup: 'heavy',
    timings: { cleanupMs: '4', commitToFinalMs: 9 },
  };
  expect(resultOf(answer)).toStrictEqual({
    raw: 'a',
    text: '',
    incomplete: false,
    timings: { commitToFinalMs: 9 },
  });
});
