import { randomUUID } from 'node:crypto';
import { appendFileSync, mkdtempSync, rmSync } from 'node:fs';
import { rename } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setImmediate as giveWay } from 'node:timers/promises';
import { Conversion, FilePathSource, FilePathTarget, Input, Mp4OutputFormat, Output, WEBM } from 'mediabunny';
import { bytesHeld } from '../main/base/fixtures/bytes-held.fixture.ts';
import { createHandClock } from '../main/base/fixtures/hand-clock.fixture.ts';
import { longestHold } from '../main/base/fixtures/longest-hold.fixture.ts';
import { recordOf } from '../main/base/values/stored-values.ts';
import { absentPanel } from '../main/meetings/windows/absent-panel.fixture.ts';
import { remuxOpusWebm } from '../main/meetings/windows/folders/remux.ts';
import {
  opusPacket,
  PACKET_MS,
  webmCluster,
  webmHeader,
} from '../main/meetings/windows/folders/webm.fixture.ts';
import type { OpenCaptureWindow } from '../main/meetings/windows/recorder/capture-page.ts';
import { createMeetingRecorder } from '../main/meetings/windows/recorder/meeting-recorder.ts';
import { createWindowsMeetingHelper } from '../main/meetings/windows/windows-helper.ts';
import type { Benchmark } from './benchmark.ts';

const HOUR_S = 3_600;
/** At 48 kbit/s. */
const PACKET_BYTES = 360;

async function inFolder(work: (folder: string) => Promise<number>): Promise<number> {
  const folder = mkdtempSync(join(tmpdir(), 'noriva-bench-'));
  try {
    return await work(folder);
  } finally {
    rmSync(folder, { recursive: true });
  }
}

function withFourHours(work: (source: string, target: string) => Promise<number>): Promise<number> {
  return inFolder((folder) => {
    const source = join(folder, 'meeting.webm');
    const packets = Array.from({ length: 500 }, (_, number) => opusPacket(number, PACKET_BYTES));
    appendFileSync(source, webmHeader());
    for (let atMs = 0; atMs < 4 * HOUR_S * 1_000; atMs += packets.length * PACKET_MS) {
      appendFileSync(source, webmCluster(atMs, packets));
    }
    return work(source, join(folder, 'meeting.mp4'));
  });
}

async function packageAlone(source: string, target: string): Promise<void> {
  const input = new Input({ source: new FilePathSource(source), formats: [WEBM] });
  const format = new Mp4OutputFormat({ fastStart: 'in-memory' });
  const conversion = await Conversion.init({
    input,
    output: new Output({ format, target: new FilePathTarget(target) }),
  });
  await conversion.execute();
  input.dispose();
}

async function milliseconds(work: () => Promise<unknown>): Promise<number> {
  const begun = performance.now();
  await work();
  return performance.now() - begun;
}

/** A meeting with live text in the real helper and recorder, which are fed what the page and the program would send. */
async function startMeeting(dataDirectory: string) {
  const { now, schedule, pass } = createHandClock();
  const nothing = () => undefined;
  let report: Parameters<OpenCaptureWindow>[0]['report'] = nothing;
  let say: (line: string) => void = nothing;
  const recorder = createMeetingRecorder({
    openWindow(listeners) {
      report = listeners.report;
      return {
        loaded: Promise.resolve(),
        sendCommand: ({ id }) => report('reply', { id, ok: true }),
        sendSystemAudio: nothing,
        activate: async () => undefined,
        destroy: nothing,
      };
    },
    systemAudio: () => ({
      write: () => say('{"type":"started","api":"endpoint"}'),
      end: nothing,
      onLine(listener) {
        say = listener;
      },
      onExit: nothing,
    }),
    windowsRelease: '10.0.26100',
    pid: process.pid,
    schedule,
    log: nothing,
  });
  const zoom = { id: 'C:\\Zoom\\Zoom.exe', input: true, output: true };
  const helper = createWindowsMeetingHelper({
    dataDirectory,
    meetings: true,
    canStartMeeting: () => true,
    recorder: () => recorder,
    panel: absentPanel,
    remux: remuxOpusWebm,
    detection: { read: () => ({ apps: [zoom] }), close: nothing, intervalMs: 2_000, ownExe: '' },
    appAudio: true,
    power: { onSuspend: () => nothing, onResume: () => nothing },
    openExternal: nothing,
    diskFull: nothing,
    log: nothing,
    history: nothing,
    newId: randomUUID,
    now,
    elapsed: now,
    schedule,
  })();
  let liveFrames = 0;
  helper.send({ type: 'live', enabled: true });
  helper.send({ type: 'startManually' });
  await new Promise<void>((started) =>
    helper.onMessage((message) => {
      const { type, active } = recordOf(message);
      if (type === 'pcm') liveFrames += 1;
      if (active) started();
    }),
  );

  const frame = JSON.stringify({ type: 'pcm', data: Buffer.alloc(9_600).toString('base64') });
  return {
    liveFrames: () => liveFrames,
    async record(seconds: number): Promise<void> {
      for (let tenth = 0; tenth < seconds * 10; tenth += 1) {
        say(frame);
        for (const source of ['mic', 'system']) {
          report('pcm', source, tenth / 10, new Uint8Array(3_200));
          report('level', source, 0.3);
        }
        if (tenth % 10 === 0) report('chunk', new Uint8Array(6_000));
        pass(100);
        await giveWay();
      }
    },
    end: () =>
      new Promise((exited) => {
        helper.onExit(exited);
        helper.kill();
      }),
  };
}

export const benchmarks: Benchmark[] = [
  {
    name: 'remuxing a recording of four hours, against the package alone',
    limit: 1.5,
    run: () =>
      withFourHours(async (source, target) => {
        const ours = await milliseconds(() => remuxOpusWebm(source, target, rename));
        return ours / (await milliseconds(() => packageAlone(source, target)));
      }),
  },
  {
    name: 'milliseconds for which remuxing four hours holds everything else up',
    limit: 50,
    run: () => withFourHours((source, target) => longestHold(remuxOpusWebm(source, target, rename))),
  },
  {
    name: "megabytes by which an hour of a meeting's frames grows the core",
    limit: 1,
    run: () =>
      inFolder(async (folder) => {
        const meeting = await startMeeting(folder);
        await meeting.record(300);
        const before = await bytesHeld();
        await meeting.record(HOUR_S);
        const after = await bytesHeld();
        await meeting.end();
        if (meeting.liveFrames() < HOUR_S * 20) throw new Error('The meeting did not last the hour.');
        return Math.max(0, after - before) / 2 ** 20;
      }),
  },
];
