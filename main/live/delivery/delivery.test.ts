/*
 * Drives a scripted meeting with a manual clock and sockets that the tests start, answer and break
 * by hand, to pin down how audio survives trouble. The tests feed frames, close or fail the
 * current socket, pass the time until the next connection, and then look at what was sent. Many
 * also check the lost flag, which must be set when speech may be missing and stay unset when
 * silence was dropped or a replay covered everything. Exact frame counts depend on 100 ms frames,
 * and on the newest 0.3 s not having been sent yet.
 */
import { expect, test } from 'vitest';
import { hearAll, sentenceOf } from '../../../standins/speech/ear.ts';
import { fromPcm16, toPcm16 } from '../../../standins/speech/pcm.ts';
import { speak } from '../../../standins/speech/voice.ts';
import { QuarroApiError } from '../../account/back-end/quarro-api-error.ts';
import { MEETING } from '../live.fixture.ts';
import { sessionWith } from '../scribe/socket.fixture.ts';
import { LOUD, QUIET, scriptedMeeting } from '../scripted-meeting.fixture.ts';

// The service's own wait is honoured between two bounds: 0 s becomes 1000 ms, and 30 days become
// one day, 86,400,000 ms. No wait at all means that the meeting is refused live text and nothing
// is scheduled.
test.each([
  [new QuarroApiError(500), 1000],
  [new QuarroApiError(429, 'slow', { retryAfterSeconds: 7 }), 7000],
  [new QuarroApiError(429, 'slow', { retryAfterSeconds: 30 * 86_400 }), 86_400_000],
  [new QuarroApiError(429, 'slow', { retryAfterSeconds: 0 }), 1000],
  [new QuarroApiError(403, 'live_text_off'), undefined],
  [new QuarroApiError(503, 'scribe_unconfigured'), undefined],
])('after a mint that fails with %s the next comes in %s ms', async (failure, wait) => {
  const failures = [failure];
  const { clock, last, pass, socket } = await scriptedMeeting({
    // Only the first mint fails; the list is empty by the second, which succeeds.
    mint: () => (failures.length > 0 ? Promise.reject(failures.pop()) : Promise.resolve(sessionWith())),
  });
  expect([last.panel?.liveText, last.page?.liveTextDown]).toEqual(['unavailable', true]);
  expect([clock.untilNext(), last.view?.delivery.refused]).toEqual([wait, wait === undefined]);
  if (wait === undefined) return;
  await pass(wait);
  socket().start();
  expect([last.panel?.liveText, last.page?.liveTextDown]).toEqual(['on', undefined]);
});

test('a replay goes in a burst and then at twice the pace, slower after an overflow', async () => {
  const { socket, clock, hear, pass, last } = await scriptedMeeting();
  socket().start();
  // Of 30.3 s the last 0.3 s is still held, so about 300 frames wait, more than the burst and the
  // following second can send.
  hear(30.3);
  socket().close(1006);
  await pass(1000);
  socket().start();
  expect(socket().sent).toHaveLength(100);
  clock.pass(1000);
  // Twenty frames more in one second are 2 s of audio, twice the real pace.
  expect(socket().sent).toHaveLength(120);
  socket().fail('queue_overflow');
  await pass(1000);
  socket().start();
  // After the overflow the opening burst is 75 frames instead of 100.
  expect(socket().sent).toHaveLength(75);
  expect(last.view?.delivery.lost).toBe(false);

  socket().close(1006);
  // This is the third connection in a row that closed without a finished turn, so the replay is
  // given up and its speech counts as lost.
  expect(last.view?.delivery.lost).toBe(true);
});

test.each([
  ['mic', 'system'],
  ['system', 'mic'],
] as const)(
  'no letter is lost when %s comes first, %s 300 ms later, and the connection breaks',
  async (early, late) => {
    const { meetings, socket, pass, last } = await scriptedMeeting();
    socket().start();
    const words = 'Good morning, Mika. Can we still launch on Friday?';
    const speech = toPcm16(speak(words, { sampleRate: 16_000 }));
    // Twelve bursts of three frames make 3.6 s. Within each burst one source is a full 300 ms
    // ahead of the other, and the break after the sixth comes 1.8 s in.
    for (let burst = 0; burst < 12; burst++) {
      const frames = [0, 1, 2].map((frame) => burst * 3 + frame);
      for (const frame of frames) meetings.pcm('m1', early, frame / 10, QUIET);
      for (const frame of frames)
        meetings.pcm('m1', late, frame / 10, speech.subarray(frame * 3200, (frame + 1) * 3200));
      if (burst === 5) socket().close(1006);
    }
    await pass(1000);
    socket().start();
    const sent = Buffer.concat(socket().sent.map((frame) => Buffer.from(frame.audio_base_64, 'base64')));
    // Nothing was answered before the break, so the second socket alone must have received the
    // whole sentence.
    expect(sentenceOf(hearAll(fromPcm16(sent), 16_000))).toBe(words);
    expect(last.view?.delivery.lost).toBe(false);
  },
);

// The queue keeps the newest 60 s. With 75 s something falls out, which is a loss only if it had
// sound.
test.each([
  [59, LOUD, false],
  [75, LOUD, true],
  [75, QUIET, false],
])('%i s without a connection', async (seconds, pcm, lost) => {
  let mint = (_session: ReturnType<typeof sessionWith>) => {};
  const { socket, hear, pass, last, log } = await scriptedMeeting({
    mint: () =>
      new Promise((resolve) => {
        // The mint stays open until the test resolves it, so all the audio is heard before there
        // is any connection.
        mint = resolve;
      }),
  });
  hear(seconds, pcm);
  mint(sessionWith());
  await pass();
  socket().start();
  // 59 s heard give 58.7 s of replay; 75 s would give 74.7 and are cut to 60.
  expect(log.at(-1)).toBe(`[live] connection 1 started; replaying ${Math.min(seconds - 0.3, 60)} s`);
  expect(last.view?.delivery.lost).toBe(lost);
});

test('two refused tokens end live text until a resume, unless words came between', async () => {
  const { meetings, socket, pass, last, log } = await scriptedMeeting();
  // The count of refusals goes 1, back to 0 with 'Hello', 1 again, and 2 on the last round, which
  // ends live text.
  for (const words of ['', 'Hello', '']) {
    expect(last.page?.liveTextDown).toBeUndefined();
    socket().start();
    if (words) socket().commit(words);
    socket().fail('auth_error');
    await pass();
  }
  expect(last.panel?.liveText).toBe('unavailable');
  // Resume clears the refusals and opens a new connection, although live text had been given up.
  meetings.sync({ ...MEETING, paused: true }, 'live');
  meetings.sync(MEETING, 'live');
  await pass();
  socket().start();
  expect(last.panel?.liveText).toBe('on');
  socket().fail('quota_exceeded');
  expect(log).toContain('reported scribe_quota_exceeded');
  expect(log.join()).not.toMatch(/secret|Hello/);
});

test('after an idle close only audio opens the next connection', async () => {
  const { socket, sockets, hear, pass } = await scriptedMeeting();
  socket().start();
  socket().fail('insufficient_audio_activity');
  await pass(60_000);
  // A minute passes without a second socket, so the idle close has set no timer.
  expect(sockets).toHaveLength(1);
  hear(0.4);
  await pass();
  expect(sockets).toHaveLength(2);
});

test('a pause is taken out of the timeline, whatever the clock is set to, and its connection still brings its last words', async () => {
  const { meetings, socket, hear, pass, clock, last } = await scriptedMeeting();
  const first = socket();
  first.start();
  hear(2);
  meetings.sync({ ...MEETING, paused: true }, 'live');
  // Two seconds are 20 frames. All of them are out because the pause flushes what was held, and
  // the commit follows last.
  expect(first.sent.map(({ commit }) => commit)).toEqual([...Array(20).fill(false), true]);
  clock.pass(1000);
  clock.set(-3_600_000);
  meetings.sync(MEETING, 'live');
  await pass();
  socket().start();
  hear(2);
  socket().partial('after the');
  first.commit('before the pause', 0.5);
  // The first connection's late words become a line but leave the newer connection's grey text
  // alone.
  expect(last.page?.partial).toBe('after the');
  socket().commit('after the pause');
  clock.pass(500);
  // The second line starts at 2000 ms, right where the first 2 s of audio ended: the second of
  // pause isn't counted, and changing the clock's setting hasn't altered pausedMs.
  expect(last.page).toMatchObject({ pausedMs: 1000, lines: [{ startMs: 500 }, { startMs: 2000 }] });
  expect(last.view?.delivery.lost).toBe(false);
});

// Unanswered sound at the end counts as lost words only when there is enough of it, and not when
// the service has answered it with an empty transcript.
test.each([
  ['sound 1.4 s past the last words', 1.4, false, false],
  ['sound 2 s past them', 2, false, true],
  ['sound that the service calls no words', 2, true, false],
])('an end with %s', async (_name, seconds, answersBlank, lost) => {
  const { meetings, socket, hear, clock, last } = await scriptedMeeting();
  socket().start();
  hear(1 + seconds);
  socket().commit('all said');
  meetings.sync(null, 'live');
  if (answersBlank) socket().say('committed_transcript', { text: '' });
  // The view settles only after the wait for last words, even if an empty answer has come already.
  expect(last.view?.settled).toBe(false);
  clock.pass(5000);
  expect(last.view).toMatchObject({ settled: true, delivery: { lost } });
});

test('a minute of speech without a word back is pointed out, until that is dismissed', async () => {
  const { meetings, socket, hear, last } = await scriptedMeeting();
  socket().start();
  // At 60.2 s heard the hint is still missing, and 0.1 s more brings it.
  hear(60.2);
  expect(last.panel?.hint).toBeUndefined();
  hear(0.1);
  expect(last.panel?.hint).toBe(true);
  meetings.dismissHint('m1');
  expect(last.panel?.hint).toBeUndefined();
});

// Eight hours ahead is more than the passed time and the leeway allow. NaN and infinity fail the
// comparison with the latest countable time.
test.each([8 * 3600, Number.NaN, Number.POSITIVE_INFINITY])('a chunk timed at %d s is ignored', async (t) => {
  const { meetings, socket, hear, last } = await scriptedMeeting();
  socket().start();
  hear(1);
  meetings.pcm('m1', 'system', t, LOUD);
  hear(1);
  // Two seconds of good audio are 20 frames, less the 3 still held. The stray chunk adds no
  // silence, but it does mark the meeting as lost.
  expect(socket().sent).toHaveLength(17);
  socket().partial('still here');
  expect(last.view?.delivery.lost).toBe(true);
});

test.each([
  ['leaps ahead', 0, 3600],
  ['began with a chunk far in the future', 3600, 0],
])('live text goes on when the helper’s clock %s', async (_name, before, after) => {
  const { meetings, socket, last } = await scriptedMeeting();
  socket().start();
  meetings.pcm('m1', 'mic', before, LOUD);
  for (let chunk = 1; chunk <= 50; chunk++) meetings.pcm('m1', 'mic', after + chunk / 10, LOUD);
  socket().partial('still here');
  // The first 19 chunks on the new time are dropped as strays and the 20th is followed. That
  // places 1 + 31 = 32 chunks, of which 3 are still held, so 29 are sent.
  expect([socket().sent.length, last.view?.delivery.lost]).toEqual([29, true]);
});

test('after a night’s sleep the words go on at their own time', async () => {
  const { socket, sockets, hear, pass, clock, last } = await scriptedMeeting();
  socket().start();
  hear(1, QUIET);
  // The clock moves as far as the audio does, so this leap is plausible and the gap becomes
  // silence on the timeline, unlike the leaps in the tests above.
  clock.pass(8 * 3_600_000);
  hear(1);
  await pass();
  socket().start();
  // The replay begins with the last minute of the night.
  socket().commit('Good morning', 59.3);
  expect(sockets).toHaveLength(2);
  // The replay covers 60 s and ends 0.3 s before the last audio, at 8 h + 1.7 s. Its 59.3 s mark
  // is therefore 8 h + 1 s, where the second sound began.
  expect(last.view).toMatchObject({ lines: [{ startMs: 8 * 3_600_000 + 1000 }], delivery: { lost: false } });
});
