/*
 * Drives the real recorder against a played page and played runs of the system-audio program, with
 * a clock moved by hand. Each test builds its own set, scripts the answers before the step that
 * needs them, then compares the commands sent, the runs made and what listeners were told. The
 * file on disk is real, so work that follows its opening has to be polled for or awaited. Failures
 * are judged by what they leave behind as much as by their message: windows, timers and runs.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { setImmediate as settle } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import { createHandClock } from '../../../base/fixtures/hand-clock.fixture.ts';
import { scratchFolder } from '../../../base/fixtures/scratch-folder.fixture.ts';
import { playedCapture, STARTED } from './capture.fixture.ts';
import type { RecorderDeps } from './meeting-recorder.ts';

const ZOOM = 'C:\\Zoom\\Zoom.exe';
const health = (state: string) => ({ type: 'health', state });

/**
 * `told` gathers the arguments of five kinds of listener in one list without naming the kind, so a
 * level appears as `['mic', 1]`. Sound pieces and device changes are not gathered.
 */
function setUp(settings?: Partial<RecorderDeps>) {
  const clock = createHandClock();
  const played = playedCapture(clock.schedule, settings);
  const recorder = played.recorder();
  const told: unknown[][] = [];
  const { onLevel, onMicrophone, onEvent, onFailure, onDictation } = recorder;
  for (const on of [onLevel, onMicrophone, onEvent, onFailure, onDictation])
    on((...fields) => told.push(fields));
  const file = join(scratchFolder(), 'meeting.webm');
  const start = (onlyApp?: string) => recorder.start({ file, microphone: null, live: false, onlyApp });
  onTestFinished(async () => {
    // Closing ends the recording first, so the `stop` that follows asks the page nothing and only
    // waits for the file to close.
    recorder.close();
    await recorder.stop();
  });
  return { clock, played, recorder, told, file, start };
}

test('chunks reach the file in order, and whole frames of the program reach the page', async () => {
  const { played, recorder, told, file, start } = setUp();
  await start(ZOOM);
  const [run] = played.runs;
  // One byte too few, exactly one frame, and one byte too many: only the 9,600 bytes in the middle
  // may reach the page.
  for (const bytes of [9_599, 9_600, 9_601])
    run?.say({ type: 'pcm', data: Buffer.alloc(bytes).toString('base64') });
  run?.say('{ not JSON');
  run?.say({ type: 'rebuilt', why: 'device_changed' });
  // Nothing waits for these writes here; `stop` closes the file, and the text must be complete by
  // then.
  for (const text of ['one ', 'two ', 'three']) played.report('chunk', Buffer.from(text));

  expect(await recorder.stop()).toEqual({ speechSeconds: 30 });
  // An exit after the stop is expected, so it must add nothing to `told`.
  run?.exit();
  expect(readFileSync(file, 'utf8')).toBe('one two three');
  expect(played.frames.map(({ length }) => length)).toEqual([9_600]);
  expect(run?.asked).toEqual([{ type: 'start', mode: 'app', app: ZOOM }, { type: 'stop' }]);
  expect(told).toEqual([['systemAudioRebuilt', 'outputDeviceChanged']]);
  expect(played.log).toContain('[system-audio] the helper wrote a line that is not JSON');
});

// The first build is too old for hearing one application and the second release names no build;
// both fall back to excluding process 7, although an application was asked for.
test.each(['10.0.19045', '10.0'])('Windows %s hears all sound but our own', async (windowsRelease) => {
  const { played, start } = setUp({ windowsRelease });
  await start(ZOOM);
  expect(played.runs[0]?.asked).toEqual([{ type: 'start', mode: 'exclude', pid: 7 }]);
});

test('reports of the page that are out of bounds are dropped', async () => {
  const { played, recorder, told } = setUp();
  // A dictation alone opens the page, so no recording is needed for its reports to arrive.
  await recorder.dictationStart('mine', null);
  played.report('level', 'mic', 1.5);
  played.report('level', 'speaker', 0.5);
  // One character over the limit of 400.
  played.report('microphone', 'x'.repeat(401));
  played.report('event', 'two words', 'ended');
  // Well formed, so the page code lets it through; the recorder drops it because the id is not
  // that of the open dictation.
  played.report('dictationPcm', 'another', new Uint8Array(2));
  played.report('level', 'mic', 1);
  played.report('dictationEnded', 'mine');
  expect(told).toEqual([
    ['mic', 1],
    ['mine', { type: 'ended' }],
  ]);
});

type SetUp = ReturnType<typeof setUp>;

// Each row gives the expected message, what to script before the start, what happens while it is
// under way, and the problem that the error names, if any.
test.each<[string, (given: SetUp) => unknown, ((given: SetUp) => unknown) | undefined, string | undefined]>([
  [
    'the system audio helper did not start',
    ({ played }) => played.firstLines.push(null),
    ({ clock }) => clock.pass(5_000),
    'systemAudio',
  ],
  [
    "the PC's sound could not be captured: permission_denied",
    ({ played }) => played.firstLines.push(health('permission_denied')),
    undefined,
    'systemAudio',
  ],
  [
    "the PC's sound could not be captured: stream_error",
    ({ played }) => played.replies.set('start', null),
    ({ played }) => {
      // The program exits while the page still owes its answer to the start, which is command 1.
      // The late success must not save the start, because the sound is confirmed after that reply.
      played.runs[0]?.exit();
      played.report('reply', { id: 1, ok: true });
    },
    'systemAudio',
  ],
  [
    'refused',
    ({ played }) => played.replies.set('start', { error: 'refused', problem: 'microphoneDenied' }),
    undefined,
    'microphoneDenied',
  ],
  [
    'the capture page did not answer start',
    ({ played }) => played.replies.set('start', null),
    ({ clock }) => clock.pass(20_000),
    undefined,
  ],
])('a start that fails with "%s" leaves nothing running', async (message, before, meanwhile, problem) => {
  const given = setUp();
  before(given);
  // Caught at once, so the rejection is not left unhandled while the test polls.
  const failed = given.start().catch((failure) => failure);
  // The recorder opens its file before it starts the program, so the run appears only after real
  // disk work.
  await expect.poll(() => given.played.runs).toHaveLength(1);
  meanwhile?.(given);
  const failure = await failed;
  expect([failure.message, failure.problem]).toEqual([message, problem]);
  expect(given.played.windows.map(({ destroyed }) => destroyed)).toEqual([true]);
  // No timer may be left, neither for the command nor for the program's start.
  expect(given.clock.untilNext()).toBeUndefined();
});

test('a program that a slow computer takes long to start is waited for', async () => {
  const { clock, played, start } = setUp({ systemAudioStartTimeoutMs: 20_000 });
  played.firstLines.push(null);
  const started = start();
  await expect.poll(() => played.runs).toHaveLength(1);
  // Past the usual limit of 5 seconds, yet within the 20 given here.
  clock.pass(15_000);
  played.runs[0]?.say(STARTED);
  await started;
  expect(played.types()).toContain('start');
});

// The counts include the run made by the start itself, so 1 means that nothing was started again.
// A lost device brings a new run at once, while a denied permission waits for a change of devices.
test.each([
  [['device_lost', 'device_lost'], 2],
  [['permission_denied'], 1],
  [['change'], 1],
  [['permission_denied', 'change', 'stream_error', 'change'], 3],
])('after %j the program has run %i times', async (troubles, runs) => {
  const { played, start } = setUp();
  await start();
  for (const trouble of troubles) {
    if (trouble === 'change') played.report('devicesChanged');
    else played.runs.at(-1)?.say(health(trouble));
    // Lets the pending promise callbacks finish, so that a new run exists before the next trouble
    // is sent to the latest one.
    await settle();
  }
  expect(played.runs).toHaveLength(runs);
});

test('an application that cannot be heard alone falls back to all sound', async () => {
  const { played, recorder, start } = setUp();
  await start();
  // Only the run for the application fails; the one after it starts as usual and hears all sound,
  // hence the answer undefined.
  played.firstLines.push(health('stream_error'));
  expect(await recorder.setMeetingAudio(ZOOM)).toBeUndefined();
  // Now the fallback fails too, and its error is the one passed on.
  played.firstLines.push(health('stream_error'), health('device_lost'));
  await expect(recorder.setMeetingAudio(ZOOM)).rejects.toThrow('device_lost');
  // One run from the start and two from each choice make five, and even those that failed were
  // told to stop.
  expect(played.runs.map(({ asked }) => asked.at(-1))).toEqual(Array(5).fill({ type: 'stop' }));
});

test('without the program the loopback is restarted, and once more for a change of devices meanwhile', async () => {
  const { played, told, start } = setUp({ systemAudio: undefined });
  await start();
  // Three reports lead to two restarts. With the start, that makes three activations, as each
  // capture of the display needs one.
  for (const detail of ['deviceLost', 'deviceLost', 'deviceChanged'])
    played.report('event', 'loopbackEnded', detail);
  await settle();
  expect(played.commands[0]).toEqual({ id: 1, type: 'start', microphone: null, live: false });
  expect([played.types(), played.activations, told]).toEqual([
    ['start', 'restartLoopback', 'restartLoopback'],
    3,
    [],
  ]);
});

test('a page that does not hand over the end fails the stop', async () => {
  const { played, recorder, start } = setUp();
  await start();
  // The refusal is held back until the file has been closed, and only then does `stop` fail.
  played.replies.set('stop', { ok: false });
  await expect(recorder.stop()).rejects.toThrow(
    'the capture page did not hand over the end of the recording',
  );
});

test('a page that keeps a dictation open goes, with its recording, and the next need makes another', async () => {
  const { clock, played, recorder, told, start } = setUp();
  await start();
  await recorder.dictationStart('one', null);
  played.replies.set('dictationStop', null);
  const stopped = recorder.dictationStop('one');
  // The command is sent and its timeout set only after a few promise steps; moving the clock
  // earlier would miss it.
  await settle();
  clock.pass(20_000);
  await stopped;
  // No `ended` is told for the dictation: its id is cleared before the page is closed.
  expect(told).toEqual([['the capture page did not stop the dictation']]);
  // The failure has already ended the recording, so there is nothing left to hand over.
  expect(await recorder.stop()).toBeUndefined();
  await recorder.inputs();
  expect(played.windows.map(({ destroyed }) => destroyed)).toEqual([true, false]);
});
