import { writeFileSync } from 'node:fs';
import { describe, expect, test } from 'vitest';
import type { RelayTrouble } from '../../../standins/services/speech/dictation-relay.ts';
import { type DictationNotice, MAX_DICTATION_MS } from '../dictation-state.ts';
import { type Dictating, startDictating, until } from '../fixtures/dictating.fixture.ts';
import { type HelperState, TEXT_FIELD } from '../fixtures/helper.fixture.ts';
import { COMMIT_TIMEOUT_MS } from '../relay/dictation-relay.ts';
import { PASTE_TIMEOUT_MS } from './clipboard.ts';

const [FIRST_HALF, SECOND_HALF] = ['Please send the quay', 'plans on Monday.'];
const SENTENCE = `${FIRST_HALF} ${SECOND_HALF}`;
const SILENCE = new Uint8Array(32_000);
const SOCKET = 'GET /agents/live-transcribe';
const REPLAY = 'POST /agents/dictation';

type Step = (at: Dictating) => unknown;

/** What goes wrong at which moment. */
interface Mishap {
  before?: Step;
  midway?: Step;
  afterRelease?: Step;
}

async function dictateThrough(at: Dictating, { before, midway, afterRelease }: Mishap): Promise<void> {
  await before?.(at);
  at.hold(FIRST_HALF);
  await midway?.(at);
  at.helper.say(SECOND_HALF);
  at.helper.key('holdUp');
  await afterRelease?.(at);
  await at.untilIdle();
}

const relay =
  (at: RelayTrouble['at'], does: RelayTrouble['does']): Step =>
  ({ services }) =>
    services.dictationRelay.trouble({ at, does });
const helperWith =
  (state: Partial<HelperState>): Step =>
  ({ helper }) =>
    Object.assign(helper.state, state);
const relayHasFailed: Step = ({ told }) =>
  until(() => told.log.some((line) => /relay (offline|failed) \(/.test(line)));
const isCommitted = ({ services }: Dictating) =>
  services.dictationRelay.sessions.at(-1)?.state === 'committed';
const isPasting = ({ dictation }: Dictating) => dictation.state().phase === 'pasting';

/** Lets a time limit run out, once what it waits for has been asked. */
const waitOut =
  (milliseconds: number, isAsked: (at: Dictating) => unknown = () => true): Step =>
  async (at) => {
    await until(() => isAsked(at));
    at.clock.pass(milliseconds);
  };

function lateReady(): Mishap {
  let beReady = () => {};
  const waitsFor = new Promise<void>((resolve) => {
    beReady = resolve;
  });
  return {
    before: relay('start', { waitsFor }),
    async afterRelease({ services, clock }) {
      await until(() => services.dictationRelay.sessions.length);
      clock.pass(COMMIT_TIMEOUT_MS - 1);
      beReady();
    },
  };
}

describe('the sentence is pasted, whole and once,', () => {
  test.each<[string, Mishap, replays: number]>([
    ['when all goes well', {}, 0],
    ['with a helper that answers at once', { before: helperWith({ answersAtOnce: true }) }, 0],
    ['when the relay is ready only long after the release', lateReady(), 0],
    ['when the handshake is refused', { before: (at) => at.services.disturb(SOCKET, { status: 503 }) }, 1],
    [
      'when the handshake is never answered',
      {
        before: (at) => at.services.disturb(SOCKET, 'silence'),
        afterRelease: waitOut(COMMIT_TIMEOUT_MS),
      },
      1,
    ],
    [
      'when the relay is never ready',
      {
        before: relay('start', 'silence'),
        afterRelease: waitOut(COMMIT_TIMEOUT_MS, (at) => at.services.dictationRelay.sessions.length),
      },
      1,
    ],
    ['when the relay is cut in mid-sentence', { before: relay('audio', 'cut'), midway: relayHasFailed }, 1],
    ['when the relay closes at the commit', { before: relay('commit', { close: 1011 }) }, 1],
    [
      'when the relay is silent after the commit',
      { before: relay('commit', 'silence'), afterRelease: waitOut(COMMIT_TIMEOUT_MS, isCommitted) },
      1,
    ],
    ['when the result has no text', { before: relay('commit', { says: { type: 'result', raw: 7 } }) }, 1],
    [
      'when the relay gives its result in mid-sentence',
      {
        before: relay('audio', { says: { type: 'result', raw: 'Please', text: 'Please' } }),
        midway: (at) => until(() => at.services.dictationRelay.sessions[0]?.isClosed),
      },
      1,
    ],
    [
      'when the network comes back before the release',
      {
        before: (at) => at.services.unplug(),
        async midway(at) {
          await relayHasFailed(at);
          at.services.plugIn();
        },
      },
      1,
    ],
    [
      'when the capture never reports its end',
      {
        before: helperWith({ deafTo: ['dictationStop'] }),
        afterRelease({ helper, clock }) {
          helper.flush();
          clock.pass(2_000);
        },
      },
      0,
    ],
  ])('%s', async (_, mishap, replays) => {
    const at = await startDictating();
    await dictateThrough(at, mishap);

    expect(at.helper.pasted).toEqual([SENTENCE]);
    expect(at.rows()).toMatchObject([{ status: 'inserted', text: SENTENCE, words: 7, hasAudio: true }]);
    expect(at.services.received.filter(({ url }) => url.pathname === '/agents/dictation')).toHaveLength(
      replays,
    );
    expect([at.notice(), at.helper.state.clipboard]).toEqual([undefined, '']);
    expect(at.told.completed).toEqual([at.helper.dictationId()]);
    expect(at.told.log.join('\n')).not.toMatch(/quay|Monday/);
  });
});

describe('the sentence is on the clipboard', () => {
  test.each<[string, Mishap, DictationNotice]>([
    ['in a password field', { before: helperWith({ focus: { ...TEXT_FIELD, secure: true } }) }, 'password'],
    [
      'under secure input',
      { before: helperWith({ focus: { ...TEXT_FIELD, secureInput: true } }) },
      'password',
    ],
    [
      'in a read-only field',
      { before: helperWith({ focus: { ...TEXT_FIELD, editable: false } }) },
      'noTextField',
    ],
    ['when the focus has moved', { before: helperWith({ refusal: 'focus_changed' }) }, 'pasteFailed'],
    [
      'without the permission to paste',
      { before: helperWith({ refusal: 'no_accessibility' }) },
      'accessibility',
    ],
    [
      'when the helper hangs before it tells the focus',
      {
        before: helperWith({ deafTo: ['focusQuery', 'copy'] }),
        afterRelease: waitOut(PASTE_TIMEOUT_MS, isCommitted),
      },
      'noTextField',
    ],
    [
      'when the helper hangs in the paste',
      {
        before: helperWith({ deafTo: ['paste', 'copy'] }),
        afterRelease: waitOut(PASTE_TIMEOUT_MS, isPasting),
      },
      'pasteFailed',
    ],
    [
      'when the helper dies before the result',
      {
        async afterRelease({ helper }) {
          await Promise.resolve();
          helper.exit();
        },
      },
      'pasteFailed',
    ],
    [
      'when the helper dies in the paste',
      {
        before: helperWith({ deafTo: ['paste'] }),
        async afterRelease(at) {
          await until(() => isPasting(at));
          at.helper.exit();
        },
      },
      'pasteFailed',
    ],
  ])('%s', async (_, mishap, kind) => {
    const at = await startDictating();
    await dictateThrough(at, mishap);

    expect([at.helper.state.clipboard, at.helper.pasted]).toEqual([SENTENCE, []]);
    expect(at.rows()).toMatchObject([{ status: 'copied', text: SENTENCE }]);
    expect(at.dictation.state().notice).toEqual({ kind, historyId: at.helper.dictationId() });
    expect(at.told.completed).toEqual([]);
  });
});

describe('the speech is kept, and a retry gives all of it,', () => {
  const bothFail =
    (replay: Parameters<Dictating['services']['disturb']>[1]): Step =>
    (at) => {
      relay('commit', { close: 1011 })(at);
      at.services.disturb(REPLAY, replay);
    };
  const isReplayed = ({ services }: Dictating) =>
    services.received.some(({ url }) => url.pathname === '/agents/dictation');

  test.each<[string, Mishap, string, DictationNotice]>([
    ['without a network', { before: (at) => at.services.unplug() }, 'saved', 'offline'],
    [
      'when the network goes in mid-sentence',
      {
        async midway(at) {
          await at.untilLogged('relay ready');
          at.services.unplug();
        },
      },
      'saved',
      'offline',
    ],
    ['when relay and replay both fail', { before: bothFail({ status: 400 }) }, 'failed', 'failed'],
    [
      'when the replay is never answered',
      { before: bothFail('silence'), afterRelease: waitOut(21_000, isReplayed) },
      'saved',
      'offline',
    ],
  ])('%s', async (_, mishap, status, kind) => {
    const at = await startDictating();
    at.dictation.setPrefs({ keepAudio: false, historyDays: 0 });
    await dictateThrough(at, mishap);
    const id = at.helper.dictationId();
    expect(at.rows()).toMatchObject([{ id, status, text: '', hasAudio: true }]);
    expect(at.dictation.state().notice).toEqual({ kind, historyId: id });

    at.services.plugIn();
    expect([at.dictation.history.retry(id, 'focus'), at.dictation.history.retry(id, 'focus')]).toEqual([
      true,
      false,
    ]);
    await at.untilIdle();
    // Another press of its Retry would paste the sentence again.
    expect([at.helper.pasted, at.notice()]).toEqual([[SENTENCE], undefined]);
    expect([at.rows(), at.audioFiles()]).toEqual([[], []]);
  });
});

test('what was said until the helper died is copied by the core itself', async () => {
  const at = await startDictating();
  at.hold(FIRST_HALF);
  at.helper.flush();
  at.helper.exit();
  await waitOut(PASTE_TIMEOUT_MS, isCommitted)(at);
  await at.untilIdle();
  expect([at.helper.state.clipboard, at.notice()]).toEqual([FIRST_HALF, 'noTextField']);
});

test('"copied" is not said where the clipboard takes nothing', async () => {
  const at = await startDictating({ writeClipboard: () => Promise.reject(new Error('in use')) });
  await dictateThrough(at, {
    before: helperWith({ deafTo: ['paste'] }),
    afterRelease: waitOut(PASTE_TIMEOUT_MS, isPasting),
  });
  expect(at.rows()).toMatchObject([{ status: 'failed', text: SENTENCE, hasAudio: true }]);
  expect(at.notice()).toBe('failed');
});

test('the longest dictation warns, stops by itself and is delivered from its first word to its last', async () => {
  const { dictation, helper, clock, hold, untilIdle } = await startDictating();
  hold(FIRST_HALF);
  clock.pass(MAX_DICTATION_MS - 11_000);
  expect(dictation.state().warning).toBeUndefined();
  clock.pass(10_000);
  expect(dictation.state()).toMatchObject({ phase: 'listening', warning: 'nearLimit' });
  helper.say(SECOND_HALF);
  clock.pass(1_000);
  await untilIdle();
  expect(helper.pasted).toEqual([SENTENCE]);
});

test('two dictations in quick succession arrive in order, though the second is transcribed first', async () => {
  const { services, helper, clock, hold, untilIdle } = await startDictating();
  const first = services.hold(SOCKET);
  hold('first one');
  helper.key('holdUp');
  await first.arrived;
  hold('second one');
  helper.key('holdUp');
  await until(() => services.dictationRelay.sessions[0]?.isClosed);
  clock.pass(1_000);
  expect(helper.pasted).toEqual([]);

  first.release();
  await untilIdle();
  expect(helper.pasted).toEqual(['first one', 'second one']);
});

test('a dictation that is lost holds up none behind it', async () => {
  const { services, helper, hold, untilIdle, rows } = await startDictating();
  const first = services.hold(SOCKET);
  hold('lost one');
  helper.key('holdUp');
  await first.arrived;
  hold('second one');
  helper.key('holdUp');
  await until(() => services.dictationRelay.sessions[0]?.state === 'committed');
  services.dictationRelay.trouble({ at: 'start', does: 'cut' });
  services.disturb(REPLAY, { status: 400 });
  first.release();
  await untilIdle();
  expect(helper.pasted).toEqual(['second one']);
  expect(
    rows()
      .map(({ status }) => status)
      .sort(),
  ).toEqual(['failed', 'inserted']);
});

test.each<[string, Step, DictationNotice | undefined]>([
  ['offline', (at) => at.services.unplug(), 'offline'],
  ['to a refusal', (at) => at.services.disturb(REPLAY, { status: 400 }), 'failed'],
  ['on deaf ears', (at) => writeFileSync(at.audio.path(at.helper.dictationId()), SILENCE), undefined],
])('a retry that is lost %s leaves the row and its audio as they were', async (_, trouble, kind) => {
  const at = await startDictating();
  const id = await at.dictate(SENTENCE);
  trouble(at);
  const before = [at.rows(), at.dictation.history.audio(id)];
  at.clock.pass(60_000);
  at.dictation.history.retry(id, 'clipboard');
  await at.untilIdle();
  expect([at.rows(), at.dictation.history.audio(id)]).toEqual(before);
  expect(at.notice()).toBe(kind);
});

test.each<[string, Step]>([
  ['deleted', ({ dictation, helper }) => dictation.history.delete(helper.dictationId())],
  ['cleared away', ({ dictation }) => dictation.history.clear()],
  [
    'cleared away, and the retry fails',
    ({ dictation, services }) => {
      dictation.history.clear();
      services.unplug();
    },
  ],
])('a row stays gone when during its retry it is %s', async (_, remove) => {
  const at = await startDictating();
  at.dictation.history.retry(await at.dictate(SENTENCE), 'clipboard');
  remove(at);
  await at.untilIdle();
  expect([at.rows(), at.audioFiles()]).toEqual([[], []]);
});
